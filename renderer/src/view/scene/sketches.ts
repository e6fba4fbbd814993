import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluatedCurve, EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";

import { PickTable } from "../picking/pick-table.ts";
import type { PickTarget } from "../picking/pick-target.ts";
import { selectionKey } from "../picking/selection-key.ts";
import type { DrawBatch, PickBatch } from "../render/frame.ts";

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
  const emphasisOf = (keys: readonly string[]): "selected" | "hovered" | null => {
    if (keys.some((key) => selectedKeys.has(key))) return "selected";
    return hoverKey !== null && keys.includes(hoverKey) ? "hovered" : null;
  };
  return sketches.flatMap(({ featureId, curves, profiles }) => {
    const [lines, fill] = [new FlatShape(), new FlatShape()];
    const highlights: DrawBatch[] = [];
    for (const curve of curves) {
      const { points, construction, entityId } = curve;
      for (const [index, point] of points.slice(1).entries()) {
        lines.add([points[index] ?? point, point], colors.sketchOutline, construction ? 0.45 : 0.9);
      }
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
    for (const { key: regionKey, outline, holes, triangles } of profiles) {
      const whole = { kind: "sketchProfile", featureId } as const;
      const emphasis = emphasisOf([selectionKey({ ...whole, regionKey }), selectionKey(whole)]);
      const [color, alpha] = {
        selected: [colors.selection, 0.18] as const,
        hovered: [colors.hover, 0.12] as const,
        none: [colors.sketchOutline, 0.06] as const,
      }[emphasis ?? "none"];
      if (emphasis) for (const loop of [outline, ...holes]) lines.addLoop(loop, color, 0.95);
      for (let at = 0; at < triangles.length; at += 3) {
        fill.add([[triangles[at] ?? 0, triangles[at + 1] ?? 0, triangles[at + 2] ?? 0]], color, alpha);
      }
    }
    return [
      ...lines.batches("lines", { depthTest: true }),
      ...fill.batches("triangles", { depthTest: true }),
      ...highlights,
    ];
  });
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
        positions: Float32Array.from(triangles),
        id: table.add({ kind: "sketchProfile", featureId, regionKey }),
        mode: "triangles",
        lift: true,
      })),
    ];
  });
  return { batches, table };
}
