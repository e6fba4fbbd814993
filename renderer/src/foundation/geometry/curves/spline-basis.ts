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
  for (let last = knots.length - degree - 2; span < last;) {
    const middle = Math.ceil((span + last) / 2);
    if (knot(middle) <= parameter) span = middle;
    else last = middle - 1;
  }

  let values = [1];
  let lower: readonly number[] = values;
  for (let order = 1; order <= degree; order++) {
    lower = values;
    values = Array<number>(order + 1).fill(0);
    for (const [index, value] of lower.entries()) {
      const [from, to] = [knot(span + 1 - order + index), knot(span + 1 + index)];
      const share = to > from ? (parameter - from) / (to - from) : 0;
      values[index] = (values[index] ?? 0) + value * (1 - share);
      values[index + 1] = value * share;
    }
  }
  const first = span - degree;
  const rise = (index: number): number => {
    const [from, to] = [knot(first + index), knot(first + index + degree)];
    return to > from ? (degree * (lower[index - 1] ?? 0)) / (to - from) : 0;
  };
  return { first, values, slopes: values.map((_, index) => (degree === 0 ? 0 : rise(index) - rise(index + 1))) };
}
