/** What a step calls a face or edge, in words that stay the same when patterns get other counts. */
export interface LastingName {
  /** With the parts of sketches in place of their numbers. */
  readonly key: string;
  readonly neighbours?: readonly string[] | undefined;
  /** The copied bodies that it came with, where others share its key. */
  readonly copies?: readonly string[] | undefined;
}

/** A pattern that gets another count. */
export interface Recount {
  /** The names of all copies of what has this name; undefined for what the pattern doesn't copy. */
  readonly copiesBefore: (name: LastingName) => readonly LastingName[] | undefined;
  readonly copiesNow: (name: LastingName) => readonly LastingName[];
  /** Whether it belongs to a copy that there is no more. Of a pattern in a sketch, such a one has no number any more. */
  readonly isGone?: (name: LastingName) => boolean;
  /** Whether it belongs to one that there was not before. */
  readonly isNew?: (name: LastingName) => boolean;
}
