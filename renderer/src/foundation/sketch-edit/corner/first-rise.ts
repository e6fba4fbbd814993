const STEPS = 400;
const HALVINGS = 60;

/** The first place between 0 and 1 where a function comes from below zero up to it. */
export function firstRise(f: (t: number) => number): number | undefined {
  let low = 1e-9;
  let isBelow = f(low) < 0;
  for (let step = 1; step <= STEPS; step++) {
    const t = step / STEPS;
    const wasBelow = isBelow;
    isBelow = f(t) < 0;
    if (wasBelow && !isBelow) return bisectRoot(f, low, t);
    low = t;
  }
  return undefined;
}

function bisectRoot(f: (t: number) => number, from: number, to: number): number {
  let [low, high] = [from, to];
  for (let halving = 0; halving < HALVINGS; halving++) {
    const middle = (low + high) / 2;
    if (f(middle) < 0) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}
