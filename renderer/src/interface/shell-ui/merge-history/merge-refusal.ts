/** Why the History can't be merged, in a sentence for the user; nothing has changed. */
export class MergeRefusal extends Error {}
