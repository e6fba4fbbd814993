/*
 * Defines the maker's commands: the thread and screw-on tools, one command for each generator
 * kind, a mating gear, the library panel and the library parts. The two tools and the generators
 * are built from specs by toolCommandFromSpec, while the others have their own availability and
 * run. Those that create something test the kernel first and then whether the selection suits, and
 * they start a tool with a draft and don't add a step themselves.
 */
import { kernelUnavailable } from "#store/commands/command-availability.ts";
import { ENABLED, type Command } from "#store/commands/command.ts";
import { toolCommandFromSpec } from "#store/tools/tool-command.ts";

import { createMakerDraft } from "./generator/draft.ts";
import { findSelectedGear, matingGearDraft } from "./generator/mating-gear.ts";
import { GENERATOR_KINDS, PART_KINDS } from "./generator/part-kinds.ts";
import { startFeatureTool } from "./generator/start-tool.ts";
import { makerStoreSlice } from "./maker-slice.ts";
import { libraryParams, libraryPartOf } from "./part-library/library-parts.ts";
import { createScrewOnDraft } from "./screw-on/draft.ts";

const threadCommand = toolCommandFromSpec({
  id: "tools.thread",
  label: "Thread",
  group: "tools",
  kind: "thread",
  // prettier-ignore
  keywords: [
    "screw thread", "tap", "bolt", "nut", "metric", "M3", "M8", "pipe", "BSP", "G thread", "trapezoidal", "lead screw",
    "bottle", "cap", "jar", "printable thread",
  ],
  // It starts only on a cylinder.
  recommend: ({ selection }) => selection.length === 1 && 96,
});

/**
 * Edges may be selected too, not only bodies and faces.
 */
const screwOnCommand = toolCommandFromSpec({
  id: "tools.screwOn",
  label: "Screw On",
  group: "tools",
  kind: "screwOn",
  keywords: ["screw on", "nut on bolt", "thread mate", "thread phase", "fasten", "tighten", "screw in", "assemble nut"],
  when: { states: ["idle", "selection"], selectionKinds: ["body", "face", "edge"] },
  // The cheap count comes first, so a draft is built only when exactly two things are selected. It
  // is built just to see whether a target was found, and is then thrown away.
  recommend: (state) => state.selection.length === 2 && createScrewOnDraft(state).target !== null && 95,
});

/**
 * Keyed by the generator kinds themselves, so a kind added to GENERATOR_KINDS doesn't compile
 * until it has keywords here.
 */
const GENERATOR_KEYWORDS: Readonly<Record<(typeof GENERATOR_KINDS)[number], readonly string[]>> = {
  gear: ["gear", "cog", "involute", "module", "teeth", "pinion", "gearbox"],
  knob: ["grip", "handle", "thumb wheel", "knurled", "fluted", "dial"],
  pinHinge: ["hinge", "pin hinge", "knuckle", "print in place", "lid hinge", "pivot"],
  livingHinge: ["flexure", "film hinge", "PP hinge", "flexible", "fold", "filmscharnier"],
  snapFit: ["snap", "clip", "cantilever", "latch", "hook", "catch"],
  grommet: ["grommet", "strain relief", "cable gland", "bushing", "cable entry", "wire"],
};

/**
 * The label is asked for with empty parameters, as no part exists yet. The separator belongs to
 * whichever kind is first in GENERATOR_KINDS, so reordering that list moves it along.
 */
const generatorCommand = (kind: keyof typeof GENERATOR_KEYWORDS): Command => ({
  ...toolCommandFromSpec({
    id: `add.${kind}`,
    label: PART_KINDS[kind].toolLabel({}),
    group: "add",
    kind,
    keywords: GENERATOR_KEYWORDS[kind],
  }),
  separatorBefore: kind === GENERATOR_KINDS[0],
});

const matingGearCommand: Command = {
  id: "add.matingGear",
  label: "Add Mating Gear",
  group: "add",
  keywords: ["pair", "mesh", "second gear", "pinion", "gear train"],
  // An unavailable kernel is reported before a missing gear, since selecting a gear wouldn't help
  // then.
  availability: (state) =>
    kernelUnavailable(state) ??
    (findSelectedGear(state)
      ? { enabled: true, recommended: true, priority: 90 }
      : { enabled: false, reason: "Select a gear (its body or its step in History)." }),
  // The gear must be found before the selection is cleared, as it is looked up from what is
  // selected. The draft callback holds on to the gear found here and doesn't search again.
  run(state) {
    const gear = findSelectedGear(state);
    if (!gear) return;
    state.clearSelection();
    startFeatureTool(state, "gear", {}, () => matingGearDraft(gear, state.evaluation, state.features));
  },
};

const libraryPanelCommand: Command = {
  id: "library.panel",
  label: "Part Library",
  group: "add",
  separatorBefore: true,
  adaptive: false,
  keywords: ["standard parts", "fasteners", "hardware", "bolts", "library", "catalog"],
  checked: (state) => makerStoreSlice.of(state).partLibraryOpen,
  // Enabled even without a kernel, because it only opens or closes a panel.
  availability: () => ENABLED,
  run(state) {
    const { partLibraryOpen, setPartLibraryOpen } = makerStoreSlice.of(state);
    setPartLibraryOpen(!partLibraryOpen);
  },
};

/**
 * `name` makes the command id and `partId` finds the library entry, and the two may differ:
 * "insertPocket" stands for "heatSetInsert". The entry is looked up once, while the command list
 * is being built, and not at each run.
 */
function libraryCommand(name: string, label: string, partId: string, keywords: readonly string[]): Command {
  const part = libraryPartOf(partId);
  return {
    id: `library.${name}`,
    label,
    group: "add",
    keywords,
    // A trial draft tells whether the part could be placed now, and its reason is shown if not.
    // The kernel's own reason still takes precedence.
    availability(state) {
      const created = createMakerDraft(part.kind, state);
      return (
        kernelUnavailable(state) ??
        (created.ok ? { enabled: true, priority: 30 } : { enabled: false, reason: created.reason })
      );
    },
    // No size or length is passed, so libraryParams chooses them.
    run: (state) => void startFeatureTool(state, part.kind, libraryParams(part)),
  };
}

/**
 * The generators and the library panel each bring their own separator, so a command inserted
 * between two entries joins the section of the one before it.
 */
export const MAKER_COMMANDS: readonly Command[] = [
  threadCommand,
  screwOnCommand,
  ...GENERATOR_KINDS.map(generatorCommand),
  matingGearCommand,
  libraryPanelCommand,
  libraryCommand("nut", "Hex Nut (ISO 4032)", "nut", ["nut", "hex nut", "M3 nut", "DIN 934"]),
  libraryCommand("screw", "Socket Head Screw (ISO 4762)", "screw", [
    "screw",
    "bolt",
    "cap screw",
    "allen",
    "DIN 912",
    "SHCS",
  ]),
  libraryCommand("washer", "Washer (ISO 7089)", "washer", ["washer", "DIN 125", "shim"]),
  libraryCommand("insertPocket", "Heat-Set Insert Pocket", "heatSetInsert", [
    "heat insert",
    "threaded insert",
    "brass insert",
    "ruthex",
  ]),
  libraryCommand("magnetPocket", "Magnet Pocket", "magnet", ["magnet", "neodymium", "magnet hole"]),
  libraryCommand("nutTrap", "Nut Trap", "nutTrap", ["nut trap", "captive nut", "hex pocket"]),
  libraryCommand("screwPocket", "Screw Pocket", "screwClearance", [
    "counterbore",
    "screw hole",
    "clearance hole",
    "bolt hole",
  ]),
];
