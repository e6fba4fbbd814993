/*
 * Registers the interface side of the maker module: the part library panel, the History cards, the
 * overlay for cosmetic threads and the icons. All placed kinds share one set of card rows, while
 * threads and screwed-on parts have their own. Whether the panel shows is decided by the flag in
 * makerStoreSlice, which the core module registers.
 */
import Anchor from "lucide-react/icons/anchor";
import Bolt from "lucide-react/icons/bolt";
import BookOpen from "lucide-react/icons/book-open";
import Cable from "lucide-react/icons/cable";
import CircleDot from "lucide-react/icons/circle-dot";
import CircleGauge from "lucide-react/icons/circle-gauge";
import Cog from "lucide-react/icons/cog";
import Drill from "lucide-react/icons/drill";
import Flame from "lucide-react/icons/flame";
import FoldHorizontal from "lucide-react/icons/fold-horizontal";
import Hexagon from "lucide-react/icons/hexagon";
import Library from "lucide-react/icons/library";
import Magnet from "lucide-react/icons/magnet";
import Pin from "lucide-react/icons/pin";
import Settings from "lucide-react/icons/settings";
import Tornado from "lucide-react/icons/tornado";
import Wrench from "lucide-react/icons/wrench";

import { stepCard } from "#interface/history-cards/step-rows.tsx";
import type { UiModule } from "#interface/ui-modules/ui-module.ts";

import { generatorRows } from "./generator/history-card.ts";
import { GENERATOR_KINDS, PLACED_KINDS } from "./generator/part-kinds.ts";
import { makerStoreSlice } from "./maker-slice.ts";
import { PartLibraryPanel } from "./part-library/panel.tsx";
import { screwOnRows } from "./screw-on/history-card.ts";
import { threadRows } from "./thread/history-card.ts";
import { cosmeticThreadsOverlay } from "./thread/overlay.ts";

/**
 * Keyed by step kind and read again for the command icons, so that a tool and its step look alike.
 * A generator kind without an icon here fails the type check where the commands are built.
 */
const featureIcons = {
  thread: Tornado,
  screwOn: Wrench,
  gear: Cog,
  knob: CircleGauge,
  pinHinge: BookOpen,
  livingHinge: FoldHorizontal,
  snapFit: Anchor,
  grommet: Cable,
  fastener: Bolt,
  partPocket: Hexagon,
};

/**
 * The generators' command icons are derived from GENERATOR_KINDS: gear, for one, yields "add.gear"
 * with the Cog. Fasteners and pockets are not in that list, and their library commands are written
 * out by hand.
 */
export const makerUiModule: UiModule = {
  id: "maker",
  panels: [
    {
      id: "partLibrary",
      slot: "rightStack",
      order: 40,
      // Goes through the slice's own accessor, which gives the state its type.
      isOpen: (state) => makerStoreSlice.of(state).partLibraryOpen,
      component: PartLibraryPanel,
    },
  ],
  historyCards: [
    stepCard(["thread"], threadRows),
    stepCard(PLACED_KINDS, generatorRows),
    stepCard(["screwOn"], screwOnRows),
  ],
  viewportOverlays: [cosmeticThreadsOverlay],
  featureIcons,
  commandIcons: {
    "tools.thread": featureIcons.thread,
    "tools.screwOn": featureIcons.screwOn,
    ...Object.fromEntries(GENERATOR_KINDS.map((kind) => [`add.${kind}`, featureIcons[kind]])),
    "add.matingGear": Settings,
    "library.panel": Library,
    "library.nut": Bolt,
    "library.screw": Pin,
    "library.washer": CircleDot,
    "library.insertPocket": Flame,
    "library.magnetPocket": Magnet,
    "library.nutTrap": Hexagon,
    "library.screwPocket": Drill,
  },
};
