/*
 * Contributes the command that shows or hides the online parts panel, along with the part methods
 * of the agent API and the store slice that holds the panel's open flag. The command keeps no
 * state of its own: its check mark, its recommendation and its toggle all read that one flag from
 * the slice.
 */
import { CATALOGUE_DOMAIN } from "#interface/host/catalogue-addresses.ts";
import { API_ORDER } from "#store/api/api-order.ts";
import { COMMAND_GROUP_ORDER } from "#store/commands/command-group-order.ts";
import type { Command } from "#store/commands/command.ts";
import type { CoreModule } from "#store/modules/core-module.ts";

import { PART_METHODS } from "./api/part-methods.ts";
import { sourcingStoreSlice } from "./sourcing-slice.ts";

const onlinePartsCommand: Command = {
  id: "sourcing.onlineParts",
  label: "Online Parts",
  group: "add",
  effect: "view",
  when: { states: ["idle"] },
  // prettier-ignore
  keywords: [
    CATALOGUE_DOMAIN, "parts", "catalog", "catalogue", "bearing", "servo", "motor", "screw", "vendor", "download",
    "standard part", "sourcing",
  ],
  adaptive: false,
  checked: (state) => sourcingStoreSlice.of(state).onlinePartsOpen,
  availability: (state) => ({ enabled: true, recommended: sourcingStoreSlice.of(state).onlinePartsOpen }),
  run(state) {
    // The flag is read at the moment of the run, so a second run closes what the first has opened.
    const { onlinePartsOpen, setOnlinePartsOpen } = sourcingStoreSlice.of(state);
    setOnlinePartsOpen(!onlinePartsOpen);
  },
};

export const sourcingModule: CoreModule = {
  id: "sourcing",
  commands: [{ order: COMMAND_GROUP_ORDER.sourcing, commands: [onlinePartsCommand] }],
  api: { methods: [{ order: API_ORDER.methods.sourcing, methods: PART_METHODS }] },
  storeSlice: sourcingStoreSlice,
};
