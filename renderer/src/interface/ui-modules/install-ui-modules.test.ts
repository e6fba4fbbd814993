/*
 * Checks that installing modules fills the registries which the rest of the interface reads, that
 * repeating a module does no harm, and that clashing entries are refused. The registries live at
 * module level and are not reset, so what one test installs is still there in the next.
 */
import { expect, it } from "vitest";

import { viewportToolFor } from "#view/extensions/viewport-tools.ts";

import { historyCardFor } from "./history-cards.ts";
import { registeredCommandIcon, registeredFeatureIcon, type Icon } from "./icons.ts";
import { installUiModules } from "./install-ui-modules.ts";
import { listViewportDomOverlays } from "./page-overlays.ts";
import type { UiModule } from "./ui-module.ts";

const nothing = (): null => null;
const cog: Icon = () => "cog";
const wheel: Icon = () => "wheel";

const card = { kinds: ["gear", "rack"], component: nothing };
const tool = { kinds: ["gearTool"], view: () => ({}) };
const overlay = { id: "gears.teeth", order: 1, component: nothing };
const gears: UiModule = {
  id: "gears",
  historyCards: [card],
  viewportTools: [tool],
  viewportDomOverlays: [overlay],
  featureIcons: { gear: cog, rack: cog },
  commandIcons: { "add.gear": cog },
};

it("hands what a module adds to those who show it, once", () => {
  installUiModules([gears, gears]);
  // `gears` is skipped here, so its icons aren't registered again and can't overwrite the wheel.
  installUiModules([gears, { id: "wheels", featureIcons: { gear: wheel } }]);
  expect(historyCardFor("rack")).toBe(card);
  expect(viewportToolFor("gearTool")).toBe(tool);
  expect(listViewportDomOverlays()).toContain(overlay);
  expect(registeredCommandIcon("add.gear")).toBe(cog);
  // A later module's icon takes the place of an earlier one.
  expect([registeredFeatureIcon("gear"), registeredFeatureIcon("rack")]).toEqual([wheel, cog]);
});

// Each module has an id of its own, because a repeated id would be skipped before any clash could
// be noticed.
it.each<[UiModule, string]>([
  [{ id: "second-card", historyCards: [{ ...card, kinds: ["rack"] }] }, 'History card of "rack" is registered twice'],
  [{ id: "second-tool", viewportTools: [{ ...tool }] }, 'Viewport tool "gearTool" is registered twice'],
  [
    { id: "second-overlay", viewportDomOverlays: [{ ...overlay }] },
    'Viewport DOM overlay "gears.teeth" is registered twice',
  ],
])("refuses a second entry for the same thing: $id", (module, message) => {
  // Makes sure the first entries exist when this test runs alone; after the test above it does
  // nothing.
  installUiModules([gears]);
  expect(() => installUiModules([module])).toThrow(message);
});
