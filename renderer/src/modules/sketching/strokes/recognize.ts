/*
 * Works out which shape a hand-drawn stroke stands for. The stroke is first cleaned and resampled,
 * then measured once, and every later test reads its limits from that one measurement. Scribbles
 * are sorted out first; after that, whether the ends meet decides which candidates are tried, from
 * the strictest reading to the loosest. A candidate that doesn't fit returns null, which hands the
 * stroke to the next one. Pixel limits are multiplied by `unitPerPx`, so the same hand movement is
 * judged alike at any zoom.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { controlPointBox, mixPoints } from "#foundation/geometry/curves/bezier.ts";
import { polylineLength, spansBetween } from "#foundation/geometry/curves/polyline.ts";
import { pointToward } from "#foundation/sketch-edit/shapes/pointer-offset.ts";

import { polylineVertices, type CornerSearch } from "./corners.ts";
import { snapStrokeRectangle } from "./snap-rectangle.ts";
import {
  fitCircle,
  fitLine,
  footOnFit,
  meanOf,
  resampleStroke,
  sampleAt,
  simplifyStroke,
  turnAnglesDeg,
  windingAbout,
  type FittedCircle,
  type Stroke,
} from "./stroke-geometry.ts";
import { arcShape, lineShape, MIN_STROKE_PX, TOO_SHORT, type StrokeShape } from "./stroke-shape.ts";

/**
 * The largest distance from the fitted line, as a share of the stroke's length: a stroke of 200
 * may stray by 9.
 */
const STRAIGHTNESS = 0.045;
/** How far a circle's points may lie from it on average, as a share of its radius. */
const ROUNDNESS = 0.075;
/**
 * Straight back is a turn of 180 degrees, so the corners of a box, at 90, are far from counting as
 * reversals.
 */
const REVERSAL_DEG = 155;
const MOST_IN_A_GAP = 100;

const NOT_RECOGNISED: StrokeShape = { kind: "none", reason: "Not recognised: draw a line, arc, circle or rectangle." };

interface MeasuredStroke extends CornerSearch {
  readonly length: number;
  /** The diagonal of its box. */
  readonly size: number;
  /** Between its ends. */
  readonly gap: number;
}

/** The shape that the hand meant. `unitPerPx` is the length of a pixel of the screen in the units of the stroke. */
export function recognizeStroke(stroke: Stroke, unitPerPx = 1): StrokeShape {
  const drawn = cleanStroke(stroke, 1.5 * unitPerPx);
  // An empty stroke or a single tap ends here too, so the code below can rely on at least three
  // points and a length above zero.
  if (drawn.length < 3 || polylineLength(drawn) < MIN_STROKE_PX * unitPerPx) return TOO_SHORT;
  const measured = measure(drawn, unitPerPx);
  if (isScribble(measured)) return { kind: "scribble", points: drawn };
  // The order matters: a shallow bow within the tolerance of a line becomes a line, because the
  // arc is asked only afterwards.
  const shape = measured.closed
    ? (asPolygon(measured) ?? asCircle(measured))
    : (asLine(measured) ?? asArc(measured) ?? asPolyline(measured));
  return shape ?? NOT_RECOGNISED;
}

/** Without the samples of a resting pen, and smoothed. */
function cleanStroke(stroke: Stroke, minStep: number): Stroke {
  const taken: Vec2[] = [];
  for (const point of stroke) {
    if (taken.length === 0 || dist2(sampleAt(taken, -1), point) >= minStep) taken.push(point);
  }
  // The last point kept gives way to the very last sample, so the stroke ends exactly where the
  // pen did and no tiny step is left there.
  const points = withoutGaps([...taken.slice(0, -1), ...stroke.slice(-1)], 2 * minStep);
  return points.map((point, at) =>
    at === 0 || at === points.length - 1 ? point : meanOf(points.slice(at - 1, at + 2)),
  );
}

/** A quick hand leaves few samples, and smoothing those would cut its corners off. */
const withoutGaps = (points: Stroke, widest: number): Stroke => [
  ...spansBetween(points).flatMap(({ from, to, length }) => {
    // Towards the horizon of a tilted sketch, the next sample may be kilometres away.
    const count = Math.min(Math.ceil(length / widest), MOST_IN_A_GAP);
    // Each span leaves out its own end, which the next span adds as its start. With `widest` 3, a
    // span of 10 gets 4 points, at 0, 2.5, 5 and 7.5.
    return Array.from({ length: count }, (_, k) => mixPoints(from, to, k / count));
  }),
  ...points.slice(-1),
];

function measure(drawn: Stroke, unitPerPx: number): MeasuredStroke {
  const length = polylineLength(drawn);
  const [left, bottom, right, top] = controlPointBox([drawn]);
  const size = Math.max(1e-9, Math.hypot(right - left, top - bottom));
  const gap = dist2(sampleAt(drawn, 0), sampleAt(drawn, -1));
  const tremor = 4 * unitPerPx;
  // For a square of side 100 at one unit per pixel, the length is 400 and the size 141. That gives
  // 160 samples, and the ends may lie 28 apart and still count as closed. A straight stroke has a
  // length of about once its size and a loop at least twice, so 1.8 tells them apart with room for
  // a gap.
  return {
    drawn,
    length,
    size,
    gap,
    tremor,
    samples: resampleStroke(drawn, Math.min(256, Math.max(24, Math.round(length / (2.5 * unitPerPx))))),
    closed: length / size >= 1.8 && gap <= Math.max(0.2 * size, 14 * unitPerPx),
    cornerTolerance: Math.max(tremor, 0.035 * size),
    cornerReach: Math.max(6 * unitPerPx, 0.05 * size),
    shortestRun: Math.max(8 * unitPerPx, 0.03 * length),
    straightness: STRAIGHTNESS,
  };
}

function isScribble({ samples, cornerTolerance, length, size }: MeasuredStroke): boolean {
  const outline = simplifyStroke(samples, cornerTolerance).map((index) => sampleAt(samples, index));
  // Both tests are needed: much ink in a small box, and at least three near reversals. A box drawn
  // once round has the ink but not the reversals.
  return length / size >= 2.5 && turnAnglesDeg(outline).filter((turn) => turn > REVERSAL_DEG).length >= 3;
}

function asPolygon(stroke: MeasuredStroke): StrokeShape | null {
  // The last sample of a closed stroke lies about where the first does, so it is left out rather
  // than counted as a place of its own.
  const points = polylineVertices({ ...stroke, samples: stroke.samples.slice(0, -1) });
  return points && (snapStrokeRectangle(points) ?? { kind: "polyline", points, closed: true });
}

function roundFit(samples: Stroke): FittedCircle | null {
  const circle = fitCircle(samples);
  return circle && circle.rms <= ROUNDNESS * circle.radius ? circle : null;
}

function asCircle({ samples }: MeasuredStroke): StrokeShape | null {
  const circle = roundFit(samples.slice(0, -1));
  // The winding takes all samples, unlike the fit, so that the last step counts towards the 300
  // degrees.
  if (!circle || Math.abs(windingAbout(samples, circle.centre).sweep) < 300) return null;
  const { centre, radius } = circle;
  return { kind: "circle", center: centre, radius, start: pointToward(centre, sampleAt(samples, 0), radius) };
}

function asLine({ samples, length, tremor, gap }: MeasuredStroke): StrokeShape | null {
  const line = fitLine(samples);
  // The ends must be at least 0.8 of the length apart, which turns away a stroke that runs back
  // along itself, however straight it is.
  if (line.maxDeviation > Math.max(STRAIGHTNESS * length, tremor) || gap < 0.8 * length) return null;
  return lineShape(footOnFit(line, sampleAt(samples, 0)), footOnFit(line, sampleAt(samples, -1)));
}

function asArc({ samples, size }: MeasuredStroke): StrokeShape | null {
  const circle = roundFit(samples);
  if (!circle || circle.radius >= 50 * size) return null;
  const { centre, radius } = circle;
  const { sweep, backwards } = windingAbout(samples, centre);
  // Under 15 degrees the bend is too slight to trust, and over 340 it is nearly a full turn. A
  // stroke that goes back by more than a tenth of its sweep isn't one arc.
  if (Math.abs(sweep) < 15 || Math.abs(sweep) > 340 || backwards > 0.1 * Math.abs(sweep)) return null;
  const onCircle = (index: number): Vec2 => pointToward(centre, sampleAt(samples, index), radius);
  return arcShape(centre, radius, onCircle(0), onCircle(-1), sweep);
}

function asPolyline(stroke: MeasuredStroke): StrokeShape | null {
  const points = polylineVertices(stroke);
  return points && { kind: "polyline", points, closed: false };
}
