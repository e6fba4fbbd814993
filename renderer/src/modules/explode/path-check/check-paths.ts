import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { NO_PLACEMENT } from "#foundation/geometry/placement.ts";
import type { BodyTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import { stepOffset, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import type { ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import { boundsOverlap, growBounds } from "#foundation/model/explode/unit-bounds.ts";

import type { MeasureClearance, PairOverlap } from "../clearance/pair-overlap.ts";

import { findEncounters, TOUCHING, type Encounter } from "./encounters.ts";
import { OverlapSamples, relativeKey } from "./overlap-samples.ts";
import { ViewCourse } from "./view-course.ts";

export interface PathCheckOptions {
  /** Millimetres of motion between two exact samples. */
  readonly step?: number;
  /** How much more than at rest two parts may share, in cubic millimetres. */
  readonly clashVolume?: number;
  readonly maxExactCalls?: number;
  /** Where the bodies stand before they explode; the scene was taken there. */
  readonly base?: BodyTransforms | null;
  readonly signal?: AbortSignal;
  readonly onProgress?: (progress: number) => void;
}

/** A part that goes through another. */
export interface PathViolation {
  /** −1 for the spread. */
  readonly step: number;
  readonly stepName: string;
  readonly moving: string;
  readonly movingName: string;
  readonly other: string;
  readonly otherName: string;
  /** The position in the view. */
  readonly at: number;
  /** How far the step had moved its parts. */
  readonly travel: number;
  readonly volume: number;
  readonly point: Vec3 | null;
  readonly message: string;
}

export interface PathCheckResult {
  /** Everything leaves freely; never true for a check that did not finish. */
  readonly ok: boolean;
  /** At most one for each pair of parts. */
  readonly violations: readonly PathViolation[];
  /** What overlaps already at rest. */
  readonly baseline: readonly { readonly a: string; readonly b: string; readonly volume: number }[];
  readonly pairsChecked: number;
  readonly exactCalls: number;
  readonly complete: boolean;
  readonly cancelled: boolean;
  readonly ms: number;
}

interface Clash extends PairOverlap {
  readonly phase: number;
  readonly progress: number;
}

const MAX_EXACT_CALLS = 4000;

/** Whether a view can be played without a part going through another. */
export async function checkExplodePaths(
  scene: ExplodeScene,
  view: ExplodeView,
  measure: MeasureClearance,
  options: PathCheckOptions = {},
): Promise<PathCheckResult> {
  const { step = 1, clashVolume = 0.5, maxExactCalls = MAX_EXACT_CALLS, base = null, signal, onProgress } = options;
  const start = performance.now();
  const course = new ViewCourse(scene, view);
  const samples = new OverlapSamples(measure, { base, maxExactCalls, signal });
  const violations: PathViolation[] = [];
  const baseline: { a: string; b: string; volume: number }[] = [];
  // So many whole turns would take longer to list than to refuse.
  const isTooLong = course.phases.reduce((sum, { pieces }) => sum + pieces, 0) > maxExactCalls + course.phases.length;
  const encounters = isTooLong ? [] : findEncounters(scene, course);
  let pairsChecked = 0;
  // oxlint-disable no-await-in-loop -- each answer decides about the next question
  for (const encounter of encounters) {
    if (samples.stoppedBy) break;
    onProgress?.(pairsChecked / encounters.length);
    pairsChecked += 1;
    const { a, b } = encounter;
    const isTouching = boundsOverlap(growBounds(a.bounds, 0.01), b.bounds) !== null;
    const rest = isTouching ? await samples.ask(a, b, [NO_PLACEMENT, NO_PLACEMENT]) : null;
    const shared = rest?.volume ?? 0;
    if (shared > clashVolume) baseline.push({ a: a.key, b: b.key, volume: shared });
    const clash = await findClash(encounter, course, samples, { step, threshold: shared + clashVolume, rest });
    if (clash) violations.push(violationOf(encounter, clash, course, view));
  }
  const complete = samples.stoppedBy === null && !isTooLong;
  return {
    ok: complete && violations.length === 0,
    violations,
    baseline,
    pairsChecked,
    exactCalls: samples.calls,
    complete,
    cancelled: samples.stoppedBy === "cancel",
    ms: performance.now() - start,
  };
}

interface Search {
  readonly step: number;
  readonly threshold: number;
  /** Known already. */
  readonly rest: PairOverlap | null;
}

/** The first that is found; null also when the samples have run out. */
async function findClash(
  { a, b, stretches }: Encounter,
  course: ViewCourse,
  samples: OverlapSamples,
  { step, threshold, rest }: Search,
): Promise<Clash | null> {
  // Halves share their middle, and phases that move neither part leave them as they are.
  const known = new Map<string, PairOverlap>(rest ? [[relativeKey(NO_PLACEMENT, NO_PLACEMENT), rest]] : []);
  async function at(phase: number, progress: number): Promise<Clash | null> {
    const places = [course.placement(a, phase, progress), course.placement(b, phase, progress)] as const;
    const key = relativeKey(...places);
    const overlap = known.get(key) ?? (await samples.ask(a, b, places, threshold));
    if (overlap) known.set(key, overlap);
    return overlap && { ...overlap, phase, progress };
  }

  const open = stretches.toReversed();
  for (let stretch = open.pop(); stretch; stretch = open.pop()) {
    const { phase, from, to } = stretch;
    const motion = course.phases[phase];
    const [beforeA, beforeB] = [course.before(a, phase), course.before(b, phase)];
    const boxA = motion?.sweep(a, beforeA, from, to);
    const boxB = motion?.sweep(b, beforeB, from, to);
    if (!motion || !boxA || !boxB || !boundsOverlap(growBounds(boxA, TOUCHING), boxB)) continue;
    const travel = motion.travel(a, beforeA, from, to) + motion.travel(b, beforeB, from, to);
    const first = await at(phase, from);
    if (!first || first.volume > threshold) return first;
    if (first.distance > travel) continue;
    if (travel <= step) {
      const last = await at(phase, to);
      if (!last || last.volume > threshold) return last;
      continue;
    }
    const middle = (from + to) / 2;
    open.push({ phase, from: middle, to }, { phase, from, to: middle });
  }
  return null;
}

function violationOf(
  { a, b }: Encounter,
  { phase, progress, volume, point }: Clash,
  course: ViewCourse,
  view: ExplodeView,
): PathViolation {
  const index = phase - stepOffset(view);
  const step = view.steps[index];
  const stepName = step?.name ?? "Automatic spread";
  const [moving, other] = course.phases[phase]?.moves(a) ? [a, b] : [b, a];
  const travel = (step?.distance ?? 0) * smoothstep(progress);
  return {
    step: index,
    stepName,
    moving: moving.key,
    movingName: moving.name,
    other: other.key,
    otherName: other.name,
    at: phase + progress,
    travel,
    volume,
    point,
    message: `${stepName}: ${moving.name} is blocked by ${other.name} (${volume.toFixed(1)} mm³ after ${travel.toFixed(1)} mm)`,
  };
}
