/*
 * Exercises the functions that call draft tools, using two small tools: the slab tool supplies
 * badges, handles and steps, the peg tool just the required functions. Both are registered once
 * before the tests, and the registry outlives each test, so later tests build on what is already
 * in it. Most calls go in through a draft, whose kind decides which tool answers. The last tests
 * cover the separate registry of other tools, and the search for construction steps inside a
 * draft.
 */
import { beforeAll, expect, it, test } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { FeatureDraft } from "./active-tool.ts";
import { constructionFeatureIds } from "./construction-feature-ids.ts";
import { pickToReference } from "./draft-pick.ts";
import type { DraftTool } from "./draft-tool.ts";
import {
  acceptDraftPick,
  createDraft,
  defineDraftTool,
  draftBadges,
  draftEmptyClick,
  draftGhostsModifiedBodies,
  draftGuides,
  draftHandles,
  draftMeta,
  draftModifiedBodyIds,
  draftNamePrefix,
  draftPicksMeshes,
  draftPicksSketchCurves,
  draftPicksSketchLines,
  draftSteps,
  registerDraftTool,
} from "./draft-tools.ts";
import { defineTool, isPreviewTool, registerTool, type ToolDefinition } from "./tool-registry.ts";

/**
 * One tool serves both kinds, so the tests can tell a draft of the same tool from a draft of the
 * same kind.
 */
interface SlabDraft extends FeatureDraft {
  readonly kind: "test.slab" | "test.plate";
  readonly height: number;
}

const slab: SlabDraft = { kind: "test.slab", height: 2 };
const peg: FeatureDraft = { kind: "test.peg" };
const heightHandle = { kind: "chip", id: "height", label: "Height", unit: "mm", value: 2, at: [0, 0, 0] } as const;

const slabTool = defineDraftTool<SlabDraft>({
  module: "slabs",
  kinds: ["test.slab", "test.plate"],
  createDraft: (kind) => ({ ok: true, draft: { kind, height: 2 } }),
  // The height records how many features were passed in, which lets a test see what the tool
  // received.
  acceptPick: (draft, pick, _evaluation, features) =>
    pick.kind === "sketchLine" ? { ...draft, height: features.length } : draft,
  toFeature: () => null,
  meta: () => ({ label: "Slab", shortcut: "", prompt: "" }),
  badges: () => [
    {
      ariaLabel: "Size",
      value: "2",
      options: [],
      apply: (draft, value) => ({ ...draft, height: Number(value) }),
    },
  ],
  // This `apply` would put a height on any draft it gets; keeping other tools' drafts away from it
  // is left to `draftHandles`.
  handles: () => [{ ...heightHandle, apply: (draft, height) => ({ ...draft, height }) }],
  steps: () => ({ labels: ["Base", "Top"], current: 0, go: (draft, height) => ({ ...draft, height }) }),
});
const pegTool: DraftTool = {
  module: "pegs",
  kinds: ["test.peg"],
  createDraft: () => ({ ok: false, reason: "Select a hole." }),
  acceptPick: (draft) => draft,
  toFeature: () => null,
  meta: () => ({ label: "Peg", shortcut: "", prompt: "" }),
};

beforeAll(() => {
  registerDraftTool(slabTool);
  registerDraftTool(pegTool);
});

it("changes only drafts of the tool that an option, a handle or a step belongs to", () => {
  const changes = [
    (draft: FeatureDraft) => draftBadges(slab, EMPTY_EVALUATION)[0]?.apply(draft, "5", EMPTY_EVALUATION),
    (draft: FeatureDraft) => draftHandles(slab, EMPTY_EVALUATION)[0]?.apply(draft, 5),
    (draft: FeatureDraft) => draftSteps(slab)?.go(draft, 5),
  ];
  // Each change comes from the slab draft but is applied to a plate of height 1, which becomes 5;
  // the badge gets there from the text "5". For the peg `toBe` demands the very same object, so an
  // equal copy would fail.
  for (const change of changes) {
    expect(change({ kind: "test.plate", height: 1 })).toEqual({ kind: "test.plate", height: 5 });
    expect(change(peg)).toBe(peg);
  }
});

it("makes do with the tool's required functions", () => {
  const ray = { origin: [0, 0, 0], direction: [0, 0, 1] } as const;
  expect(draftGuides(peg, EMPTY_EVALUATION)).toEqual({ lines: [], planes: [] });
  expect(draftEmptyClick(peg, ray, EMPTY_EVALUATION, [])).toBe(peg);
  expect([draftBadges(peg, EMPTY_EVALUATION), draftHandles(peg, EMPTY_EVALUATION)]).toEqual([[], []]);
  expect([draftSteps(peg), draftNamePrefix(peg), draftModifiedBodyIds(peg)]).toEqual([null, null, []]);
  const switches = [draftPicksMeshes, draftPicksSketchLines, draftPicksSketchCurves, draftGhostsModifiedBodies];
  expect(switches.map((isOn) => isOn(peg))).toEqual([false, false, false, false]);
});

it("hands a tool what is selected as picks", () => {
  const picks = [
    { kind: "feature", featureId: "s" },
    { kind: "sketchCurve", featureId: "s", entityId: "l" },
  ] as const;
  const [none, line] = picks.map(pickToReference);
  expect([none, line]).toEqual([null, { kind: "sketchLine", featureId: "s", entityId: "l" }]);
  // No features are passed, so the height of 0 shows that the tool gets an empty list by default.
  expect(line && acceptDraftPick(slab, line, EMPTY_EVALUATION)).toEqual({ ...slab, height: 0 });
});

it("tells which tool is missing or registered twice", () => {
  const source = { selection: [], evaluation: EMPTY_EVALUATION, features: [] };
  // Plain objects inherit a property named "constructor", so a lookup that reached the prototype
  // would find something here instead of reporting a missing tool.
  expect(createDraft("constructor", source)).toEqual({ ok: false, reason: "The constructor tool is not available." });
  expect(() => draftMeta({ kind: "test.none" })).toThrow('No draft tool is registered for "test.none"');
  // Registering the same tool object again is accepted. A different one that claims a kind already
  // taken throws, naming the holder's module before the newcomer's.
  registerDraftTool(slabTool);
  expect(() => registerDraftTool({ ...pegTool, kinds: ["test.plate"] })).toThrow(
    'Draft tool of "test.plate" is registered twice (slabs, pegs)',
  );
});

const plain: ToolDefinition = { kind: "test.plain", module: "pegs", commit: () => {} };
/**
 * Its `provisional` returns null and it still counts as previewing, because the function's
 * presence is what is tested.
 */
const previewing = defineTool({ ...plain, kind: "test.previewing", provisional: () => null });

test.each([
  [null, false],
  [{ kind: "test.plain", phase: "preview" }, false],
  [{ kind: "test.previewing", phase: "preview" }, true],
  [{ kind: "pick", phase: "collectingReferences", commandId: "x", step: 0, picks: [], problem: null }, false],
  [{ kind: "feature", phase: "preview", draft: peg }, true],
] as const)("knows whether %j has a preview", (tool, expected) => {
  // This runs once for each row, so both definitions are constants outside the test and the same
  // objects are registered again.
  registerTool(plain);
  registerTool(previewing);
  expect(isPreviewTool(tool)).toBe(expected);
});

it("finds the construction steps that a draft refers to anywhere in it", () => {
  const axis = { kind: "construction", featureId: "a", line: { point: [0, 0, 0], dir: [0, 0, 1] } };
  const plane = { kind: "construction", featureId: "p", frame: principalPlaneFrame("XY", 0) };
  const draft = { kind: "loft", sections: [plane, { about: axis }], featureId: "x", again: plane, none: null };
  // The order is that of the walk: "p" from the list, "a" from the record nested in it, then "p"
  // again, as repeats are kept. The draft's own "x" is left out, since its kind is not
  // "construction".
  expect(constructionFeatureIds(draft)).toEqual(["p", "a", "p"]);
});
