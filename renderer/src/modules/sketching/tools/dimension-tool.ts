/*
 * Turns picks into dimensions. A circle or arc is measured on its first click; another item waits
 * for a second click, which either picks a partner or, on empty space, also places the label.
 * measureOne and measureTwo choose the kind and the order of the refs, and addDimension measures
 * the value and builds the edit. A dimension made by clicks on geometry stays in the state as
 * added, so that the next click on empty space can hand it to placeLabel.
 */
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { isRoundEntity } from "#foundation/model/sketch/entities.ts";
import { ORIGIN_POINT_ID, type EntityMap, type Sketch, type SketchDimension } from "#foundation/model/sketch/sketch.ts";
import { addComposerDimension, SketchComposer } from "#foundation/sketch-edit/composer.ts";
import { isInAngle, withOtherAngle } from "#foundation/sketch-edit/dimensions/angle-side.ts";
import { dimensionPlacementAt } from "#foundation/sketch-edit/dimensions/dimension-layout.ts";
import { measureSketchDimension } from "#foundation/sketch-edit/dimensions/measure-dimension.ts";
import { sketchIndex } from "#foundation/sketch-edit/sketch-index.ts";

import { withHovered } from "./picked-geometry.ts";
import type { SketchToolKind, ToolSettings, ToolStep } from "./sketch-tool-kind.ts";
import { toolModes } from "./tool-modes.ts";

export interface DimensionTool {
  readonly kind: "dimension";
  readonly mode: "aligned" | "horizontal" | "vertical";
  /** The entity that was picked first. */
  readonly first: string | null;
  /** The dimension that the last picks made, whose label nobody has placed yet. */
  readonly added: SketchDimension | null;
}

/**
 * The mode matters for a line or for two points. A point with a line and two parallel lines get a
 * plain distance in whichever mode.
 */
const LENGTH_KINDS = { aligned: "distance", horizontal: "horizontalDistance", vertical: "verticalDistance" } as const;

/** Lines within this many degrees of parallel have a distance rather than an angle. */
const NEARLY_PARALLEL = 0.5;

/**
 * The answer for mayTurn where the settings have none.
 */
const never = (): boolean => false;

type Measured = Pick<SketchDimension, "kind" | "refs">;

export const dimensionTool: SketchToolKind<DimensionTool> = {
  label: "Dimension",
  command: { id: "sketch.dimension", shortcut: "D", keywords: ["measure", "length", "angle", "radius"] },
  place: "changes",
  start: () => ({ kind: "dimension", mode: "aligned", first: null, added: null }),
  hasPendingInput: ({ first }) => first !== null,
  picksOrigin: true,
  ...toolModes<DimensionTool>({
    label: "Measure",
    ariaLabel: "Distance type",
    names: { aligned: "Aligned", horizontal: "Horizontal", vertical: "Vertical" },
  }),

  step(sketch, tool, event, settings) {
    if (event.type !== "click") return { tool };
    const { entities } = sketchIndex(sketch);
    const picked = event.hit?.id;
    const first = tool.first ?? picked;
    // Reached when nothing was picked before and the click hit nothing either, so all that it can
    // mean is a place for the last label.
    if (first === undefined) return placeLabel(sketch, tool, event.raw, settings);
    // A new pick gives up the label of the dimension before, hence added is cleared along with it.
    if (tool.first === null && !isRoundEntity(entities.get(first))) return { tool: { ...tool, first, added: null } };
    // A second click on the same item counts like one on empty space: the item is measured by
    // itself.
    const measured =
      picked === undefined || picked === first
        ? measureOne(entities, first, tool, settings)
        : measureTwo(entities, first, picked, tool);
    // A click on the geometry says nothing about where the label is wanted.
    const placed = measured && addDimension(sketch, measured, settings, picked === undefined ? event.raw : undefined);
    // The new dimension is read as the last of the edited sketch, so it must be appended there.
    // After a click on empty space the label is placed already and nothing is remembered.
    const added = picked === undefined ? undefined : placed?.edit?.sketch.dimensions.at(-1);
    // The pick is dropped even if nothing could be measured, so that the next click begins anew.
    return { tool: { ...tool, first: null, added: added ?? null }, ...placed };
  },

  preview: (_sketch, { first }, { hover }) => ({ highlight: withHovered(first === null ? [] : [first], hover) }),

  prompt: ({ first }) =>
    first === null
      ? "Click a line, circle, arc or point."
      : "Click a second item, or click empty space to place the dimension.",
};

function measureOne(
  entities: EntityMap,
  id: string,
  tool: DimensionTool,
  settings: ToolSettings,
): Measured | undefined {
  const kind = entities.get(id)?.kind;
  if (kind === "line") return { kind: LENGTH_KINDS[tool.mode], refs: [id] };
  if (kind === "circle") return { kind: settings.circleDimension, refs: [id] };
  return kind === "arc" ? { kind: "radius", refs: [id] } : undefined;
}

function measureTwo(entities: EntityMap, a: string, b: string, { mode }: DimensionTool): Measured | undefined {
  const refs = [a, b];
  // The origin is known by its id and counts as a point, whatever the entity map holds.
  const kinds = refs.map((id) => (id === ORIGIN_POINT_ID ? "point" : entities.get(id)?.kind)).join();
  if (kinds === "point,point") return { kind: LENGTH_KINDS[mode], refs };
  if (kinds === "point,line") return { kind: "distance", refs };
  // Swapped, so that a distance between a point and a line lists the point first, whichever was
  // clicked first.
  if (kinds === "line,point") return { kind: "distance", refs: [b, a] };
  const angle = kinds === "line,line" ? measureSketchDimension(entities, "angle", refs) : undefined;
  if (angle === undefined) return undefined;
  // Both ends of the range are nearly parallel: 179.8 degrees leaves 0.2 to 180, which is less
  // than 0.5, so the lines get a distance.
  return { kind: Math.min(angle, 180 - angle) < NEARLY_PARALLEL ? "distance" : "angle", refs };
}

/** The value is not rounded: the least change could conflict with what already determines it. */
function addDimension(
  drawn: Sketch,
  { kind, refs }: Measured,
  { mayTurn = never }: ToolSettings,
  label?: Vec2,
): Omit<ToolStep<never>, "tool"> {
  // Where the angle of these refs is not the one that the lines enclose, the sketch with the other
  // angle is measured instead. If there is none, the sketch is measured as it was drawn.
  const isBeside = kind === "angle" && !isInAngle(drawn, { refs });
  const sketch = (isBeside && withOtherAngle(drawn, { id: "", refs }, mayTurn)) || drawn;
  const value = measureSketchDimension(sketchIndex(sketch).entities, kind, refs);
  // Horizontal and vertical distances may be zero or less. Any other kind needs a value above
  // zero, or no dimension is added.
  const mayBeZero = kind === "horizontalDistance" || kind === "verticalDistance";
  if (value === undefined || (value <= 0 && !mayBeZero)) return {};
  const composer = new SketchComposer(sketch);
  const id = addComposerDimension(composer, kind, refs, value);
  const dimension = composer.dimensions.get(id);
  const placement = dimension && label && dimensionPlacementAt(sketch, dimension, label);
  // The offset has to be set before result() is called, as that makes the edit.
  if (dimension && placement) composer.dimensions.set({ ...dimension, offset: placement.offset });
  return { edit: composer.result([id]), editDimensionId: id };
}

/**
 * Many click once more for the label before they type. Its field opens again, unless the value has been typed already.
 * The angle becomes the one in which the label is put; where that can't be, the label stays in the one that it measures.
 */
function placeLabel(
  drawn: Sketch,
  tool: DimensionTool,
  position: Vec2,
  { mayTurn = never }: ToolSettings,
): ToolStep<DimensionTool> {
  const { added } = tool;
  // Compared by identity: once the dimension has been replaced, for example by one with a typed
  // value, the click no longer moves its label.
  const isUntouched = added !== null && drawn.dimensions.includes(added);
  const placement = isUntouched ? dimensionPlacementAt(drawn, added, position) : undefined;
  if (!added || !placement) return { tool };
  const { offset, along } = placement;
  const isLength = Object.values<string>(LENGTH_KINDS).includes(added.kind);
  const isBeside = added.kind === "angle" && !isInAngle(drawn, added, position);
  const turned = isBeside ? withOtherAngle(drawn, added, mayTurn) : undefined;
  const value = turned && measureSketchDimension(sketchIndex(turned).entities, "angle", added.refs);
  // A length takes just the offset. An angle also takes along, except where the label lies beside
  // it and the other angle can't be had: then along would point out of the angle that is measured.
  const placed = {
    ...added,
    offset,
    ...(!isLength && (turned || !isBeside) && { along }),
    ...(value !== undefined && { value }),
  };
  // Replaced in its place, so the order of the dimensions stays.
  const dimensions = drawn.dimensions.map((dimension) => (dimension === added ? placed : dimension));
  return {
    tool: { ...tool, added: null },
    edit: { sketch: { ...(turned ?? drawn), dimensions }, optional: [], select: [added.id] },
    editDimensionId: added.id,
  };
}
