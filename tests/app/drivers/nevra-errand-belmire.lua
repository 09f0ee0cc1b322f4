-- arguments: --game=belmire --silent
return require("lib.drive").script((require("lib.gen2.first-errand")))
