import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DisplayUnit } from "#foundation/basics/text/display-units.ts";
import type { Room } from "#foundation/viewing/camera/bring-into-room.ts";
import type { ViewLabel } from "#view/handles/tool-view.ts";

import { boxAround, placeLabel, type LabelSize } from "./place-label.ts";
import { valueText } from "./value-text.ts";

export interface PlacedLabel {
  readonly label: ViewLabel;
  readonly x: number;
  readonly y: number;
  /** The place that it had to leave to others; null where it stands as it was meant to. */
  readonly movedFrom: Vec2 | null;
}

interface LabelledView {
  readonly size: LabelSize;
  /** Null behind the eye. */
  readonly project: (point: Vec3) => Vec2 | null;
  readonly lengthUnit: DisplayUnit;
  readonly byTouch: boolean;
  /** What cards and panels hide of it. */
  readonly covered?: readonly Room[];
}

/** Labels stand a little above what they are about, and never closer to the view's edges. */
const RAISE_PX = 18;
const EDGE_PX: Vec2 = [48, 24];

/** Between an arrow's tip and its label, and around each place where its head is taken hold of. */
const TIP_GAP_PX = 12;
const HEAD: LabelSize = { width: 2 * TIP_GAP_PX, height: 2 * TIP_GAP_PX };
const KNOB: LabelSize = { width: 16, height: 16 };
/** Short enough to stay in front of the eye. */
const STEP_MM = 0.01;
/** Of the longest heads. */
const HEAD_MM = 6;

interface SeenArrow {
  readonly tip: Vec2;
  readonly direction: Vec2;
  readonly headLength: number;
}

function seenArrow({ at, pointing }: ViewLabel, project: LabelledView["project"]): SeenArrow | null {
  const [tip, beyond] = pointing ? [project(at), project(vecAdd(at, vecScale(pointing, STEP_MM)))] : [];
  if (!tip || !beyond) return null;
  const [x, y] = [beyond[0] - tip[0], beyond[1] - tip[1]];
  const length = Math.hypot(x, y);
  // An arrow that points at the eye has its label above.
  return {
    tip,
    direction: length > 1e-6 ? [x / length, y / length] : [0, -1],
    headLength: (length * HEAD_MM) / STEP_MM,
  };
}

const alongArrow = ({ tip, direction }: SeenArrow, distance: number): Vec2 => [
  tip[0] + distance * direction[0],
  tip[1] + distance * direction[1],
];

/** From close up the head is far longer than it is wide. */
const headOf = (arrow: SeenArrow): readonly Room[] =>
  Array.from({ length: Math.max(1, Math.round(arrow.headLength / HEAD.height)) }, (_, index) =>
    boxAround(alongArrow(arrow, -TIP_GAP_PX - index * HEAD.height), HEAD, 0),
  );

function beyondTip(arrow: SeenArrow, { width, height }: LabelSize): Vec2 {
  const [x, y] = arrow.direction;
  return alongArrow(arrow, Math.min((width / 2 + TIP_GAP_PX) / Math.abs(x), (height / 2 + TIP_GAP_PX) / Math.abs(y)));
}

const within = (value: number, margin: number, length: number): number =>
  Math.max(margin, Math.min(length - margin, value));

function estimatedSize(text: string, byTouch: boolean): LabelSize {
  const count = Math.max(3, text.length);
  return byTouch ? { width: 8.6 * count + 22, height: 36 } : { width: 7.4 * count + 14, height: 22 };
}

/** The labels that can be seen, side by side. */
export function placedLabels(
  labels: readonly ViewLabel[],
  { size, project, lengthUnit, byTouch, covered = [] }: LabelledView,
): readonly PlacedLabel[] {
  const inView = ([x, y]: Vec2): Vec2 => [within(x, EDGE_PX[0], size.width), within(y, EDGE_PX[1], size.height)];
  const above = (point: Vec3): Vec2 | null => {
    const place = project(point);
    if (!place) return null;
    const [x, y] = inView(place);
    return [x, y - RAISE_PX];
  };
  const arrows = labels.map((label) => seenArrow(label, project));
  const taken: Room[] = arrows.flatMap((arrow) => (arrow ? headOf(arrow) : []));
  const knobs = labels.map(({ knob }) => knob && project(knob));
  taken.push(...covered, ...knobs.flatMap((place) => (place ? [boxAround(place, KNOB, 0)] : [])));
  return labels.flatMap((label, index) => {
    const text = `${label.prefix ?? ""} ${valueText(label.value, label.unit, lengthUnit)}`.trim();
    const labelSize = estimatedSize(text, byTouch);
    const arrow = arrows[index];
    const anchor = arrow ? inView(beyondTip(arrow, labelSize)) : above(label.at);
    if (!anchor) return [];
    const along = label.from ? above(label.from) : null;
    const place = placeLabel({ anchor, size: labelSize, view: size, taken, along });
    taken.push(boxAround(place, labelSize, 2));
    return [{ label, x: place[0], y: place[1], movedFrom: place === anchor ? null : anchor }];
  });
}
