/*
 * Creates textures, and for those without content also a framebuffer, so that they can be drawn
 * into. The constructor either finishes a usable texture or frees what it made and throws. The
 * number of the context is kept so that names are not used or deleted in a later one.
 */
#include "host/gl/Texture.h"

#include "base/Value.h"
#include "base/text/Format.h"
#include "host/gl/DrawContext.h"

namespace kirvane {
namespace {

GLint wrapMode(Wrap wrap) {
  switch (wrap) {
    case Wrap::clamp:
      break;
    case Wrap::transparent:
      // Without border support the edge pixels are repeated instead. The border colour is left at
      // OpenGL's default, transparent black.
      return DrawContext::current().hasBorders() ? GL_CLAMP_TO_BORDER : GL_CLAMP_TO_EDGE;
    case Wrap::repeat:
      return GL_REPEAT;
    case Wrap::mirroredRepeat:
      return GL_MIRRORED_REPEAT;
  }
  return GL_CLAMP_TO_EDGE;
}

Error refusal(Size pixels) {
  return Error(formatText("the graphics card cannot hold a picture of %d by %d pixels", pixels.width, pixels.height));
}

}  // namespace

Texture::Texture(Size units, Size inPixels, const Pixel* content, Filter firstFilter)
    : size(units), pixels(inPixels), filter(firstFilter), context_(DrawContext::current().number()) {
  const int largest = DrawContext::current().largestSide();
  if (std::min(pixels.width, pixels.height) < 1 || std::max(pixels.width, pixels.height) > largest)
    throw refusal(pixels);
  glGetError();  // forgets an earlier one
  glGenTextures(1, &name);
  // Also binds the new texture, which glTexImage2D then fills. OpenGL's default filter expects
  // mipmaps, and without them the texture would count as incomplete.
  setFilter(filter);
  setWrap(Wrap::clamp, Wrap::clamp);
  glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, pixels.width, pixels.height, 0, GL_RGBA, GL_UNSIGNED_BYTE, content);
  bool made = glGetError() == GL_NO_ERROR;
  if (made && !content) {
    glGenFramebuffers(1, &framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, name, 0);
    made = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    // Memory that is allocated without content holds undefined pixels.
    if (made) clearFramebuffer(TRANSPARENT);
  }
  if (made) return;
  // The destructor doesn't run when a constructor throws.
  release();
  throw refusal(pixels);
}

bool Texture::usable() const {
  return name != 0 && DrawContext::isCurrent(context_);
}

void Texture::release() {
  // Makes a second call harmless, as the name is 0 by then.
  if (!usable()) return;
  if (framebuffer) glDeleteFramebuffers(1, &framebuffer);
  glDeleteTextures(1, &name);
  name = framebuffer = 0;
}

void Texture::setFilter(Filter wanted) {
  filter = wanted;
  const GLint mode = filter == Filter::linear ? GL_LINEAR : GL_NEAREST;
  glBindTexture(GL_TEXTURE_2D, name);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, mode);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, mode);
}

void Texture::setWrap(Wrap across, Wrap down) {
  glBindTexture(GL_TEXTURE_2D, name);
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrapMode(across));
  glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrapMode(down));
}

}  // namespace kirvane
