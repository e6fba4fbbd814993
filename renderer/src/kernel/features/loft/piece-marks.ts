import { FeatureError } from "#kernel/library/kernel-errors.ts";

import type { Contact } from "./contacts.ts";
import { wrapped, type Outline } from "./outline.ts";

/** A part of one curve of an outline, by fractions of that curve. */
export interface LegRange {
  readonly leg: number;
  readonly from: number;
  readonly to: number;
}

/** Parts of all outlines that one side of the loft joins. */
export interface PieceMark {
  /** The number of the contact that it follows, and its shares of the way to the next contact. */
  readonly stretch: number;
  readonly from: number;
  readonly to: number;
  /** One for each outline. */
  readonly ranges: readonly LegRange[];
}

interface Cut {
  readonly share: number;
  /** Of each outline. */
  readonly params: number[];
}

/** Cuts nearer than this share of a stretch are one, or the side between them would be a sliver. */
const SAME_CUT = 1e-4;

export const NOT_CUT = "Loft: a profile piece could not be cut";

/** Cuts all outlines alike: at the contacts, and wherever a curve of any of them begins. */
export function pieceMarks(outlines: readonly Outline[], contacts: readonly Contact[]): readonly PieceMark[] {
  const starts = contacts.map(({ positions }) =>
    outlines.map(({ curve }, index) => curve.paramAt(positions[index] ?? 0)),
  );
  const stretches = contacts.map((contact, index) => {
    const next = (index + 1) % contacts.length;
    const ends = [
      { share: 0, params: starts[index] ?? [] },
      { share: 1, params: starts[next] ?? [] },
    ];
    return cutsBetween(outlines, contact, contacts[next] ?? contact, ends);
  });
  return stretches.flatMap((cuts, stretch) =>
    cuts.flatMap((cut, index) => {
      const next = cuts[index + 1];
      if (!next) return [];
      const ranges = outlines.map(({ curve }, at) =>
        legRange(cut.params[at] ?? 0, next.params[at] ?? 0, curve.legs.length),
      );
      return { stretch, from: cut.share, to: next.share, ranges };
    }),
  );
}

/** A cut that falls on the start of a curve is moved exactly there, also one at a contact. */
function cutsBetween(outlines: readonly Outline[], from: Contact, to: Contact, ends: readonly Cut[]): readonly Cut[] {
  const spans = outlines.map(({ curve }, index) => {
    const start = from.positions[index] ?? 0;
    const length = from === to ? curve.length : wrapped((to.positions[index] ?? 0) - start, curve.length);
    if (Math.min(length, from === to ? length : curve.length - length) < 1e-6 * curve.length)
      throw new FeatureError(NOT_CUT);
    return { curve, start, length };
  });
  const cuts = [...ends];
  for (const [index, { curve, start, length }] of spans.entries()) {
    for (const leg of curve.legs.keys()) {
      const share = wrapped(curve.distanceAt(leg) - start, curve.length) / length;
      if (share >= 1) continue;
      const known = cuts.find((cut) => Math.abs(cut.share - share) < SAME_CUT);
      const cut = known ?? {
        share,
        params: spans.map((span) => span.curve.paramAt(wrapped(span.start + share * span.length, span.curve.length))),
      };
      cut.params[index] = leg;
      if (!known) cuts.push(cut);
    }
  }
  return cuts.toSorted((a, b) => a.share - b.share);
}

function legRange(start: number, end: number, count: number): LegRange {
  const from = start % count;
  const leg = Math.floor(from);
  return { leg, from: from - leg, to: Math.min(1, from - leg + (wrapped(end - from, count) || count)) };
}
