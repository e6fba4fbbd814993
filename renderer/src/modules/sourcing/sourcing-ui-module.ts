/*
 * Puts the online parts panel into the right stack, open as long as the slice's flag is set, and
 * gives its command an icon. The icon's key repeats the command's id from the sourcing module, so
 * the two must change together.
 */
import PackageSearch from "lucide-react/icons/package-search";

import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { OnlinePartsPanel } from "./panel/online-parts-panel.tsx";
import { sourcingStoreSlice } from "./sourcing-slice.ts";

export const onlinePartsUiModule: UiModule = {
  id: "sourcing",
  panels: [
    {
      id: "onlineParts",
      slot: "rightStack",
      order: 45,
      isOpen: (state) => sourcingStoreSlice.of(state).onlinePartsOpen,
      component: OnlinePartsPanel,
    },
  ],
  commandIcons: { "sourcing.onlineParts": PackageSearch },
};
