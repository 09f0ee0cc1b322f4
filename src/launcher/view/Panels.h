#pragma once
#include "launcher/view/View.h"

namespace kirvane::launcher {

// Header.cpp. Header and footer stack themselves into a column as wide as the content.
void buildHeader(View& view, Column& column);
void buildFooter(View& view, Column& column);
void buildGameModal(View& view);

// A panel stacks itself into its column; `room` is how much of it shows without scrolling.
void buildGamePanel(View& view, Column& column, double room);
void buildModsPanel(View& view, Column& column, double room);
void buildFindPanel(View& view, Column& column, double room);
void buildSkinsPanel(View& view, Column& column, double room);
void buildBugPanel(View& view, Column& column, double room);

// SlotCard.cpp
void buildSlotCard(View& view, Column& column, const EditionRecord& edition, double room);
void buildCartCard(View& view, Column& column, const EditionRecord& edition);

// Modals.cpp has their order.
void buildModals(View& view);
void buildGameManageModal(View& view);
void buildSettingsModal(View& view);
void buildSyncModal(View& view);
void buildCartModal(View& view);
void buildCartSaveModal(View& view);
void buildModScopeModal(View& view);
void buildModHeaderActionsModal(View& view);
void buildProfilesModal(View& view);
void buildSingleProfileActionsModal(View& view);
void buildModActionsModal(View& view);
void buildVersionsModal(View& view);
void buildSortModal(View& view);
void buildFilterModal(View& view);
void buildIndexesModal(View& view);
void buildFindEntryModal(View& view);
void buildRequiredImportsModal(View& view);
void buildDepResolverModal(View& view);

Caption modStatusLine(const ModRow& row);                            // its version and how it stands
Caption modUpdateLine(const Launcher& app, const ModManifest& mod);  // to follow that

}  // namespace kirvane::launcher
