/**
 * Adds to what is kept as many of the wishes as can be had together with it; the first ones count most. Most often few
 * are in the way of the others, so they are tried by halves. After so many tries the rest is given up.
 */
export function keepMost<Wish>(
  before: readonly Wish[],
  wishes: readonly Wish[],
  canBeHad: (wishes: readonly Wish[]) => boolean,
  mostTries: number,
): readonly Wish[] {
  let kept = before;
  let tries = 0;
  const add = (more: readonly Wish[]): void => {
    if (more.length === 0 || tries === mostTries) return;
    tries += 1;
    if (canBeHad([...kept, ...more])) kept = [...kept, ...more];
    else if (more.length > 1) {
      const half = Math.ceil(more.length / 2);
      add(more.slice(0, half));
      add(more.slice(half));
    }
  };
  add(wishes);
  return kept;
}
