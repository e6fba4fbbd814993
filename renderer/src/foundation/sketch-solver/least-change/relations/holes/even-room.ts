/*
 * Turns a row of figures and their common frame into traits that tie each gap to the one before
 * it. It yields nothing without a frame, with fewer than two figures, when a move involves one of
 * them, or when the gaps differ by more than `near`.
 */
import type { Drawing } from "../../drawing.ts";
import { alongTerms, sidesOf, type Axis, type Figure } from "../../figure.ts";
import { joinTerms, placeTrait, type Trait } from "../../trait.ts";
import { PLACES } from "../../weights.ts";

/** Where all in a row have as much room between them as beside the sides of their frame, they go on having it. */
export function evenRoomTraits(
  { at, moves, near }: Drawing,
  row: readonly Figure[],
  frameOf: (figure: Figure) => Figure | undefined,
  axis: Axis,
): readonly Trait[] {
  // Only the first figure is asked for its frame, so the whole row must share it.
  const frame = row[0] && frameOf(row[0]);
  const isAsked = moves.some(({ shapes }) => row.some(({ shape }) => shapes.has(shape)));
  if (!frame || row.length < 2 || isAsked) return [];
  const inOrder = row.toSorted((one, other) => one.box[axis] - other.box[axis]);
  const [low, high] = sidesOf(frame, axis);
  const ends = [low, ...inOrder.flatMap((figure) => sidesOf(figure, axis)), high];
  // Odd places close a gap: a frame from 0 to 100 with figures at 20–40 and 60–80 gives 0, 20, 40,
  // 60, 80, 100, so three gaps of 20.
  const gaps = ends.flatMap((to, i) => {
    const from = i % 2 === 1 ? ends[i - 1] : undefined;
    return from && to ? [{ from, to, width: to.place[axis] - from.place[axis] }] : [];
  });
  const widths = gaps.map(({ width }) => width);
  if (Math.max(...widths) - Math.min(...widths) > near) return [];
  const along = axis === 0 ? ([1, 0] as const) : ([0, 1] as const);
  return gaps.slice(1).map(({ from, to }, i) => {
    const former = gaps[i] ?? { from, to };
    // The signs run 1, -1, -1, 1, which makes the sum this gap's width less the former one's.
    const terms = [to, from, former.to, former.from].flatMap(({ point }, end) =>
      alongTerms(point, along, end % 3 === 0 ? 1 : -1),
    );
    return placeTrait("alignment", PLACES.evenRoom, joinTerms(terms), to.place[axis] - former.from.place[axis], at);
  });
}
