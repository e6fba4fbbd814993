import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import type {
  EvaluatedCurve,
  EvaluatedProfile,
  EvaluatedSketch,
} from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { PickTable } from "../picking/pick-table.ts";
import type { PickTarget } from "../picking/pick-target.ts";
import { selectionKey } from "../picking/selection-key.ts";
import { markStatic, type DrawBatch, type MeshRangeBatch, type PickBatch, type Rgba } from "../render/frame.ts";

import { PICK_LINE_WIDTH_PX } from "./body-picks.ts";
import { FlatShape } from "./flat-shape.ts";
import { highlightLines } from "./highlights.ts";
import type { PickPart } from "./pick-part.ts";
import type { SceneColours, SceneContent } from "./scene-inputs.ts";

/** Which curves can be hit, beside the profiles. */
type CurvePicking = Pick<SceneContent, "pickSketchLines" | "pickSketchCurves">;

/** Straight curves are picked on their own terms by tools that take an axis. */
const isAxisPick = ({ kind, points }: EvaluatedCurve, { pickSketchLines }: CurvePicking): boolean =>
  pickSketchLines && kind === "line" && points.length > 1;

const isCurvePick = (curve: EvaluatedCurve, picking: CurvePicking): boolean =>
  picking.pickSketchCurves && curve.points.length > 1 && !isAxisPick(curve, picking);

/** Six numbers for each piece between two neighbours. */
export const polylineSegments = (points: readonly Vec3[]): number[] =>
  points.slice(1).flatMap((point, index) => [points[index] ?? point, point].flat());

/** From the first point to the last. */
const straightSegment = ({ points: [first = [0, 0, 0], ...rest] }: EvaluatedCurve): readonly number[] => [
  ...first,
  ...(rest.at(-1) ?? first),
];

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
  /** A sketch that is selected as a whole has no region in its key. */
  const emphasisOf = (keys: readonly string[]): Emphasis => {
    if (keys.some((key) => selectedKeys.has(key))) return "selected";
    return hoverKey !== null && keys.includes(hoverKey) ? "hovered" : null;
  };
  return sketches.flatMap((sketch) => {
    const { featureId, curves, profiles } = sketch;
    const highlights: DrawBatch[] = [];
    for (const curve of curves) {
      const { points, entityId } = curve;
      if (isAxisPick(curve, picking)) {
        const segment = Float32Array.from(straightSegment(curve));
        highlights.push(...highlightLines(segment, { color: colors.sketchOutline, widthPx: 2 }));
      } else if (isCurvePick(curve, picking)) {
        const emphasis = emphasisOf([selectionKey({ kind: "sketchCurve", featureId, entityId })]);
        const color = emphasis === "selected" ? colors.selection : colors.hover;
        const segments = emphasis ? Float32Array.from(polylineSegments(points)) : new Float32Array();
        highlights.push(...highlightLines(segments, { color, widthPx: 3 }));
      }
    }
    const whole = { kind: "sketchProfile", featureId } as const;
    const wholeKey = selectionKey(whole);
    const emphases = profiles.map(({ key: regionKey }) =>
      emphasisOf([selectionKey({ ...whole, regionKey }), wholeKey]),
    );
    const painter = painters.get(sketch) ?? sketchPainter(sketch);
    painters.set(sketch, painter);
    return [...painter(emphases, colors), ...highlights];
  });
}

type Emphasis = "selected" | "hovered" | null;

/** Draws one sketch, given the emphasis of each of its profiles. */
type SketchPainter = (emphases: readonly Emphasis[], colors: SceneColours) => readonly DrawBatch[];

const painters = new WeakMap<EvaluatedSketch, SketchPainter>();

/** Makes anew only what looks different: the pointer moves all the time, and a drawing may have thousands of curves. */
function sketchPainter({ curves, profiles }: EvaluatedSketch): SketchPainter {
  const curveLines = rememberLast(({ sketchOutline }: SceneColours) => {
    const lines = new FlatShape();
    for (const { points, construction } of curves) lines.addPolyline(points, sketchOutline, construction ? 0.45 : 0.9);
    const batches = lines.batches("lines", { depthTest: true });
    for (const { positions, colors } of batches) [positions, colors].forEach(markStatic);
    return batches;
  });
  const mesh = fillMesh(profiles);
  const regions = rememberLast((colors: SceneColours, emphases: readonly Emphasis[]) => {
    const outlines = new FlatShape();
    const fills: MeshRangeBatch[] = [];
    let [firstTriangle, end] = [0, 0];
    for (const [index, { outline, holes, triangles }] of profiles.entries()) {
      const emphasis = emphases[index];
      const [rgb, alpha] = {
        selected: [colors.selection, 0.18] as const,
        hovered: [colors.hover, 0.12] as const,
        none: [colors.sketchOutline, 0.06] as const,
      }[emphasis ?? "none"];
      if (emphasis) for (const loop of [outline, ...holes]) outlines.addLoop(loop, rgb, 0.95);
      end += triangles.length / 9;
      // Neighbours that look alike are drawn together.
      if (emphases[index + 1] === emphasis || end === firstTriangle) continue;
      const color: Rgba = [...rgb, alpha];
      const triangleCount = end - firstTriangle;
      fills.push({ kind: "meshRange", ...mesh, firstTriangle, triangleCount, color, depthTest: true });
      firstTriangle = end;
    }
    return [...outlines.batches("lines", { depthTest: true }), ...fills];
  });
  let shown: readonly Emphasis[] = [];
  return (emphases, colors) => {
    if (emphases.some((emphasis, index) => emphasis !== shown[index])) shown = emphases;
    return [...curveLines(colors), ...regions(colors, shown)];
  };
}

/** The triangles of all profiles, in their order. */
function fillMesh(profiles: readonly EvaluatedProfile[]): Pick<MeshRangeBatch, "positions" | "indices"> {
  const positions = new Float32Array(profiles.reduce((sum, { triangles }) => sum + triangles.length, 0));
  let at = 0;
  for (const { triangles } of profiles) {
    positions.set(triangles, at);
    at += triangles.length;
  }
  const indices = new Uint32Array(positions.length / 3).map((_, index) => index);
  return { positions: markStatic(positions), indices: markStatic(indices) };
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
  const batches = sketches.flatMap(({ featureId, curves, profiles }): PickBatch[] => {
    const pickLines = (
      picked: readonly EvaluatedCurve[],
      kind: "sketchLine" | "sketchCurve",
      segmentsOf: (curve: EvaluatedCurve) => readonly number[],
    ): PickBatch[] => {
      if (picked.length === 0) return [];
      const segments = picked.map(segmentsOf);
      const baseId = table.addRun(picked.length, (index): PickTarget | null => {
        const curve = picked[index];
        return curve ? { kind, featureId, entityId: curve.entityId } : null;
      });
      return [
        {
          kind: "lines",
          segments: Float32Array.from(segments.flat()),
          localIndex: Float32Array.from(
            segments.flatMap(({ length }, curve) => Array.from({ length: length / 6 }, () => curve)),
          ),
          baseId,
          widthPx: (kind === "sketchLine" ? AXIS_PICK_WIDTH_PX : PICK_LINE_WIDTH_PX) * hitScale,
          onTop: kind === "sketchLine",
        },
      ];
    };
    const axes = curves.filter((curve) => isAxisPick(curve, picking));
    const others = curves.filter((curve) => isCurvePick(curve, picking));
    return [
      ...pickLines(axes, "sketchLine", straightSegment),
      ...pickLines(others, "sketchCurve", ({ points }) => polylineSegments(points)),
      ...profiles.map(({ key: regionKey, triangles }): PickBatch => ({
        positions: new Float32Array(triangles),
        id: table.add({ kind: "sketchProfile", featureId, regionKey }),
        mode: "triangles",
        lift: true,
      })),
    ];
  });
  return { batches, table };
}
