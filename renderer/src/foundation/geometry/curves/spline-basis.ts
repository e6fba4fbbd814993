/** The basis functions of a spline that aren't zero at one parameter. */
export interface SplineBasis {
  /** The position of the first pole that they weigh. */
  readonly first: number;
  readonly values: readonly number[];
  readonly slopes: readonly number[];
}

/** Knots are listed as often as they count. */
export function basisAt(knots: readonly number[], degree: number, parameter: number): SplineBasis {
  const knot = (index: number): number => knots[index] ?? 0;
  let span = degree;
  while (span < knots.length - degree - 2 && parameter >= knot(span + 1)) span += 1;

  let values = [1];
  let lower: readonly number[] = values;
  for (let order = 1; order <= degree; order++) {
    lower = values;
    values = Array<number>(order + 1).fill(0);
    for (const [index, value] of lower.entries()) {
      const [from, to] = [knot(span + 1 - order + index), knot(span + 1 + index)];
      const share = to > from ? value / (to - from) : 0;
      values[index] = (values[index] ?? 0) + (to - parameter) * share;
      values[index + 1] = (parameter - from) * share;
    }
  }
  const first = span - degree;
  const rise = (index: number): number => {
    const [from, to] = [knot(first + index), knot(first + index + degree)];
    return to > from ? (degree * (lower[index - 1] ?? 0)) / (to - from) : 0;
  };
  return { first, values, slopes: values.map((_, index) => (degree === 0 ? 0 : rise(index) - rise(index + 1))) };
}

const EVENLY = 6;
const PER_PIECE = 5;

/** From end to end: a few for a first look, or some in each piece between two knots, which miss nothing. */
export function parametersAlong(knots: readonly number[], degree: number, isFirstLook: boolean): readonly number[] {
  const ends = [...new Set(knots.slice(degree, knots.length - degree))];
  const pieces = isFirstLook ? [ends[0] ?? 0] : ends.slice(0, -1);
  const steps = isFirstLook ? EVENLY : PER_PIECE;
  const last = ends.at(-1) ?? 0;
  const within = pieces.flatMap((from, piece) => {
    const to = isFirstLook ? last : (ends[piece + 1] ?? last);
    return Array.from({ length: steps }, (_, step) => from + ((to - from) * step) / steps);
  });
  return [...within, last];
}
