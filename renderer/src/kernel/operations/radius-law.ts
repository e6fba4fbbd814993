/** Radii at fractions of a chain's length, from 0 to 1; between them the radius changes evenly. */
export type RadiusLaw = readonly (readonly [fraction: number, radius: number])[];

const SAMPLES_OF_CLOSED_RAMP = 32;
/** Closer fractions would give the library two radii at one place. */
const CLOSEST = 1e-6;

/** From the first radius to the second halfway round and back, without a kink at either. */
export const closedRamp = (first: number, second: number): RadiusLaw =>
  Array.from({ length: SAMPLES_OF_CLOSED_RAMP + 1 }, (_, index) => {
    const fraction = index / SAMPLES_OF_CLOSED_RAMP;
    return [fraction, first + ((second - first) * (1 - Math.cos(2 * Math.PI * fraction))) / 2];
  });

function radiusAt(law: RadiusLaw, fraction: number): number {
  const next = law.findIndex(([at]) => at >= fraction);
  const after = law[next] ?? law.at(-1);
  const before = law[next - 1] ?? after;
  if (!after || !before) return 0;
  const span = after[0] - before[0];
  return span === 0 ? after[1] : before[1] + ((after[1] - before[1]) * (fraction - before[0])) / span;
}

/** The part of the law between two fractions, as a law of its own from 0 to 1. */
export function sliceRadiusLaw(law: RadiusLaw, from: number, to: number): RadiusLaw {
  const span = to - from;
  const within = law
    .map(([at, radius]) => [(at - from) / span, radius] as const)
    .filter(([at]) => at > CLOSEST && at < 1 - CLOSEST);
  return [[0, radiusAt(law, from)], ...within, [1, radiusAt(law, to)]];
}
