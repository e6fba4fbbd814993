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
import {
  markStatic,
  type DrawBatch,
  type LinePickBatch,
  type MeshPickBatch,
  type MeshRangeBatch,
  type PickBatch,
  type Rgb,
  type Rgba,
} from "../render/frame.ts";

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

const ends = ({ points }: EvaluatedCurve): readonly Vec3[] => [...points.slice(0, 1), ...points.slice(-1)];

/** The pieces of many curves in one list, and for each piece the place of its curve: a drawing may have thousands. */
function joinedSegments(lines: readonly (readonly Vec3[])[]): CurveSegments {
  const count = lines.reduce((sum, points) => sum + Math.max(0, points.length - 1), 0);
  const segments = new Float32Array(6 * count);
  const localIndex = new Float32Array(count);
  let piece = 0;
  for (const [index, points] of lines.entries()) {
    let before: Vec3 | undefined;
    for (const point of points) {
      if (before) {
        const at = 6 * piece;
        segments[at] = before[0];
        segments[at + 1] = before[1];
        segments[at + 2] = before[2];
        segments[at + 3] = point[0];
        segments[at + 4] = point[1];
        segments[at + 5] = point[2];
        localIndex[piece++] = index;
      }
      before = point;
    }
  }
  return { segments, localIndex };
}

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
    const pickable = curves.filter((curve) => isCurvePick(curve, picking));
    const emphasized = (emphasis: Emphasis): readonly (readonly Vec3[])[] =>
      pickable
        .filter(({ entityId }) => emphasisOf({ kind: "sketchCurve", featureId, entityId }) === emphasis)
        .map(({ points }) => points);
    const axes = curves.filter((curve) => isAxisPick(curve, picking)).map(ends);
    const whole = { kind: "sketchProfile", featureId } as const;
    const wholeEmphasis = emphasisOf(whole);
    const painter = painters.get(sketch) ?? sketchPainter(sketch);
    painters.set(sketch, painter);
    const emphases = profiles.map(({ key: regionKey }) =>
      wholeEmphasis === "selected" ? wholeEmphasis : (emphasisOf({ ...whole, regionKey }) ?? wholeEmphasis),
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
  const { curves, profiles } = sketch;
  const curveLines = rememberLast((color: Rgb): readonly DrawBatch[] => {
    const { segments, localIndex } = curveSegmentsOf(sketch);
    if (localIndex.length === 0) return [];
    const colors = new Float32Array(8 * localIndex.length);
    for (let corner = 0; corner < 2 * localIndex.length; corner++) {
      colors[4 * corner] = color[0];
      colors[4 * corner + 1] = color[1];
      colors[4 * corner + 2] = color[2];
      colors[4 * corner + 3] = curves[localIndex[corner >> 1] ?? 0]?.construction ? 0.45 : 0.9;
    }
    return [{ positions: segments, colors: markStatic(colors), mode: "lines", depthTest: true }];
  });
  const { positions, indices } = fillMeshOf(sketch);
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

type CurveSegments = Pick<LinePickBatch, "segments" | "localIndex">;

const curveSegments = new WeakMap<EvaluatedSketch, CurveSegments>();

/** All curves, as they are drawn and as they are hit. */
function curveSegmentsOf(sketch: EvaluatedSketch): CurveSegments {
  const known = curveSegments.get(sketch);
  if (known) return known;
  const { segments, localIndex } = joinedSegments(sketch.curves.map(({ points }) => points));
  const made = { segments: markStatic(segments), localIndex: markStatic(localIndex) };
  curveSegments.set(sketch, made);
  return made;
}

/** The triangles of all profiles, in their order, and for each corner the place of its profile. */
type FillMesh = Pick<MeshPickBatch, "positions" | "indices" | "localIndex">;

const fillMeshes = new WeakMap<EvaluatedSketch, FillMesh>();

function fillMeshOf(sketch: EvaluatedSketch): FillMesh {
  const mesh = fillMeshes.get(sketch) ?? fillMesh(sketch.profiles);
  fillMeshes.set(sketch, mesh);
  return mesh;
}

function fillMesh(profiles: readonly EvaluatedProfile[]): FillMesh {
  const positions = new Float32Array(profiles.reduce((sum, { triangles }) => sum + triangles.length, 0));
  const localIndex = new Float32Array(positions.length / 3);
  let at = 0;
  for (const [index, { triangles }] of profiles.entries()) {
    positions.set(triangles, at);
    localIndex.fill(index, at / 3, (at + triangles.length) / 3);
    at += triangles.length;
  }
  const indices = new Uint32Array(localIndex.length);
  for (let index = 0; index < indices.length; index++) indices[index] = index;
  return { positions: markStatic(positions), indices: markStatic(indices), localIndex: markStatic(localIndex) };
}

/** All regions in one batch: a drawing may have thousands. */
function regionPicks(sketch: EvaluatedSketch, table: PickTable): PickBatch[] {
  const { featureId, profiles } = sketch;
  if (profiles.length === 0) return [];
  const baseId = table.addRun(profiles.length, (index): PickTarget | null => {
    const profile = profiles[index];
    return profile ? { kind: "sketchProfile", featureId, regionKey: profile.key } : null;
  });
  return [{ kind: "mesh", ...fillMeshOf(sketch), baseId, lift: true }];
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
  const batches = sketches.flatMap((sketch): PickBatch[] => {
    const { featureId, curves } = sketch;
    const pickLines = (
      picked: readonly EvaluatedCurve[],
      kind: "sketchLine" | "sketchCurve",
      segments: CurveSegments,
    ): PickBatch[] => {
      if (picked.length === 0) return [];
      const baseId = table.addRun(picked.length, (index): PickTarget | null => {
        const curve = picked[index];
        return curve ? { kind, featureId, entityId: curve.entityId } : null;
      });
      const onTop = kind === "sketchLine";
      const widthPx = (onTop ? AXIS_PICK_WIDTH_PX : PICK_LINE_WIDTH_PX) * hitScale;
      return [{ kind: "lines", ...segments, baseId, widthPx, onTop }];
    };
    const axes = curves.filter((curve) => isAxisPick(curve, picking));
    const others = curves.filter((curve) => isCurvePick(curve, picking));
    return [
      ...pickLines(axes, "sketchLine", joinedSegments(axes.map(ends))),
      ...pickLines(
        others,
        "sketchCurve",
        others.length === curves.length ? curveSegmentsOf(sketch) : joinedSegments(others.map(({ points }) => points)),
      ),
      ...regionPicks(sketch, table),
    ];
  });
  return { batches, table };
}
