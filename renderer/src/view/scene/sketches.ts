import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type { EvaluatedCurve, EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { joinedSegments, sketchShapes, type SketchShapes } from "#foundation/model/evaluation/sketch-shapes.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { PickTable } from "#view/picking/pick-table.ts";
import type { PickTarget } from "#view/picking/pick-target.ts";
import { selectionKey } from "#view/picking/selection-key.ts";
import {
  markStatic,
  type DrawBatch,
  type MeshRangeBatch,
  type PickBatch,
  type Rgb,
  type Rgba,
} from "#view/render/frame.ts";

import { PICK_LINE_WIDTH_PX } from "./bodies/body-picks.ts";
import { FlatShape } from "./handles/flat-shape.ts";
import { highlightLines } from "./highlights.ts";
import type { PickPart } from "./pick-part.ts";
import type { SceneColours, SceneContent } from "./scene-inputs.ts";

/** Which curves can be hit, beside the profiles. */
type CurvePicking = Pick<SceneContent, "pickSketchLines" | "pickSketchCurves">;

/** Straight curves are picked on their own terms by tools that take an axis. */
const isAxisPick = ({ kind }: EvaluatedCurve, { pickSketchLines }: CurvePicking): boolean =>
  pickSketchLines && kind === "line";

const isCurvePick = (curve: EvaluatedCurve, picking: CurvePicking): boolean =>
  picking.pickSketchCurves && !isAxisPick(curve, picking);

/** Six numbers for each piece between two neighbours. */
export const polylineSegments = (points: readonly Vec3[]): number[] =>
  points.slice(1).flatMap((point, index) => [points[index] ?? point, point].flat());

const ends = ({ points }: EvaluatedCurve): readonly Vec3[] => [...points.slice(0, 1), ...points.slice(-1)];

const highlight = (lines: readonly (readonly Vec3[])[], color: Rgb, widthPx: number): readonly DrawBatch[] =>
  highlightLines(joinedSegments(lines).segments, { color, widthPx });

export function sketchBatches(
  sketches: readonly EvaluatedSketch[],
  pickSketchLines: boolean,
  pickSketchCurves: boolean,
  selection: readonly SelectionItem[],
  hover: SelectionItem | null,
  colors: SceneColours,
): readonly DrawBatch[] {
  const picking = { pickSketchLines, pickSketchCurves };
  const selectedKeys = new Set(selection.map(selectionKey));
  const hoverKey = hover && selectionKey(hover);
  const emphasisOf = (item: SelectionItem): Emphasis => {
    const key = selectionKey(item);
    if (selectedKeys.has(key)) return "selected";
    return key === hoverKey ? "hovered" : null;
  };
  return sketches.flatMap((sketch) => {
    const { featureId, curves, profiles } = sketch;
    // A drawing has thousands of curves and regions, and hardly any of them is named here.
    const named = [...selection, ...(hover ? [hover] : [])].filter(
      (item) => "featureId" in item && item.featureId === featureId,
    );
    const pickable = named.some(({ kind }) => kind === "sketchCurve")
      ? curves.filter((curve) => isCurvePick(curve, picking))
      : [];
    const emphasized = (emphasis: Emphasis): readonly (readonly Vec3[])[] =>
      pickable
        .filter(({ entityId }) => emphasisOf({ kind: "sketchCurve", featureId, entityId }) === emphasis)
        .map(({ points }) => points);
    const axes = curves.filter((curve) => isAxisPick(curve, picking)).map(ends);
    const whole = { kind: "sketchProfile", featureId } as const;
    const wholeEmphasis = emphasisOf(whole);
    const painter = painters.get(sketch) ?? sketchPainter(sketch);
    painters.set(sketch, painter);
    const hasRegions = named.some((item) => item.kind === "sketchProfile" && item.regionKey !== undefined);
    const emphases = profiles.map(({ key: regionKey }) =>
      hasRegions && wholeEmphasis !== "selected"
        ? (emphasisOf({ ...whole, regionKey }) ?? wholeEmphasis)
        : wholeEmphasis,
    );
    return [
      ...painter(wholeEmphasis, emphases, colors),
      ...highlight(axes, colors.sketchOutline, 2),
      ...highlight(emphasized("selected"), colors.selection, 3),
      ...highlight(emphasized("hovered"), colors.hover, 3),
    ];
  });
}

type Emphasis = "selected" | "hovered" | null;

/** Draws one sketch, given its own emphasis and that of each of its profiles. */
type SketchPainter = (whole: Emphasis, emphases: readonly Emphasis[], colors: SceneColours) => readonly DrawBatch[];

const painters = new WeakMap<EvaluatedSketch, SketchPainter>();

/** Makes anew only what looks different: the pointer moves all the time, and a drawing may have thousands of curves. */
function sketchPainter(sketch: EvaluatedSketch): SketchPainter {
  const { profiles } = sketch;
  const curveLines = rememberLast((color: Rgb): readonly DrawBatch[] => {
    const { segments, localIndex } = staticShapes(sketch).curves;
    if (localIndex.length === 0) return [];
    return [{ positions: segments, colors: markStatic(pieceColours(sketch, color)), mode: "lines", depthTest: true }];
  });
  const { positions, indices } = staticShapes(sketch).fill;
  const regions = rememberLast((colors: SceneColours, emphases: readonly Emphasis[], whole: Emphasis) => {
    const outlines = new FlatShape();
    const fills: MeshRangeBatch[] = [];
    let [firstTriangle, end] = [0, 0];
    for (const [index, profile] of profiles.entries()) {
      const emphasis = emphases[index];
      const [rgb, alpha] = {
        selected: [colors.selection, 0.18] as const,
        hovered: [colors.hover, 0.12] as const,
        none: [colors.sketchOutline, 0.06] as const,
      }[emphasis ?? "none"];
      // The curves of a sketch that is emphasized as a whole show it already.
      if (emphasis && emphasis !== whole) {
        for (const loop of [profile.outline, ...profile.holes]) outlines.addLoop(loop, rgb, 0.95);
      }
      end += profile.triangles.length / 9;
      // Neighbours that look alike are drawn together.
      if (emphases[index + 1] === emphasis || end === firstTriangle) continue;
      const color: Rgba = [...rgb, alpha];
      const triangleCount = end - firstTriangle;
      fills.push({ kind: "meshRange", positions, indices, firstTriangle, triangleCount, color, depthTest: true });
      firstTriangle = end;
    }
    return [...outlines.batches("lines", { depthTest: true }), ...fills];
  });
  let shown: readonly Emphasis[] = [];
  return (whole, emphases, colors) => {
    if (emphases.some((emphasis, index) => emphasis !== shown[index])) shown = emphases;
    const color = { selected: colors.selection, hovered: colors.hover, none: colors.sketchOutline }[whole ?? "none"];
    return [...curveLines(color), ...regions(colors, shown, whole)];
  };
}

/** For both ends of each piece. The copying is left to the browser, which is far quicker at it than a loop. */
function pieceColours(sketch: EvaluatedSketch, [red, green, blue]: Rgb): Float32Array {
  const { localIndex } = sketchShapes(sketch).curves;
  const colors = new Float32Array(8 * localIndex.length);
  colors.set([red, green, blue, 0.9]);
  for (let done = 4; done < colors.length; done *= 2) colors.copyWithin(done, 0, done);
  if (sketch.curves.some(({ construction }) => construction)) {
    for (const [piece, curve] of localIndex.entries()) {
      if (sketch.curves[curve]?.construction) colors[8 * piece + 3] = colors[8 * piece + 7] = 0.45;
    }
  }
  return colors;
}

/** The shapes of a sketch stay as they are, and are drawn in many frames. */
function staticShapes(sketch: EvaluatedSketch): SketchShapes {
  const shapes = sketchShapes(sketch);
  const { curves, fill } = shapes;
  for (const array of [curves.segments, curves.localIndex, fill.positions, fill.indices, fill.localIndex]) {
    markStatic(array);
  }
  return shapes;
}

/** All regions in one batch: a drawing may have thousands. */
function regionPicks(sketch: EvaluatedSketch, table: PickTable): PickBatch[] {
  const { featureId, profiles } = sketch;
  if (profiles.length === 0) return [];
  const baseId = table.addRun(profiles.length, (index): PickTarget | null => {
    const profile = profiles[index];
    return profile ? { kind: "sketchProfile", featureId, regionKey: profile.key } : null;
  });
  return [{ kind: "mesh", ...staticShapes(sketch).fill, baseId, lift: true }];
}

const AXIS_PICK_WIDTH_PX = 10;

export function sketchPicks(
  sketches: readonly EvaluatedSketch[],
  pickSketchLines: boolean,
  pickSketchCurves: boolean,
  firstId: number,
  hitScale: number,
): PickPart {
  const picking = { pickSketchLines, pickSketchCurves };
  const table = new PickTable(firstId);
  const pickLines = (sketch: EvaluatedSketch, kind: "sketchLine" | "sketchCurve"): PickBatch[] => {
    const { featureId, curves } = sketch;
    const onTop = kind === "sketchLine";
    const picked = curves.filter((curve) => (onTop ? isAxisPick : isCurvePick)(curve, picking));
    if (picked.length === 0) return [];
    const baseId = table.addRun(picked.length, (index): PickTarget | null => {
      const curve = picked[index];
      return curve ? { kind, featureId, entityId: curve.entityId } : null;
    });
    const widthPx = (onTop ? AXIS_PICK_WIDTH_PX : PICK_LINE_WIDTH_PX) * hitScale;
    const pieces =
      picked.length === curves.length && !onTop
        ? staticShapes(sketch).curves
        : joinedSegments(picked.map((curve) => (onTop ? ends(curve) : curve.points)));
    return [{ kind: "lines", ...pieces, baseId, widthPx, onTop }];
  };
  const batches = [
    ...sketches.flatMap((sketch) => [...pickLines(sketch, "sketchCurve"), ...regionPicks(sketch, table)]),
    // What is drawn after a line on top covers it all the same, as the regions beside it would.
    ...sketches.flatMap((sketch) => pickLines(sketch, "sketchLine")),
  ];
  return { batches, table };
}
