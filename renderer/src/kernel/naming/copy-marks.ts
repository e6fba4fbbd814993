import type { ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

// The faces of a copied body bear the same keys as the original's, and once both are joined only counters tell them apart,
// which change with the number of copies. So each also gets the copy's id among its aliases, which operations hand on.
// No key begins like such a mark, and it comes last in the order of keys.

const MARK = "~";

export const markAsCopy = <Face extends FaceName>(face: Face, bodyId: string): Face => ({
  ...face,
  aliases: [...face.aliases, `${MARK}${bodyId}`],
});

/** The ids of the copied bodies that the face came with. */
export const copiesOf = ({ aliases }: FaceName): readonly string[] =>
  aliases.flatMap((alias) => (alias.startsWith(MARK) ? alias.slice(MARK.length) : []));

/** The very list where there are none. */
const withoutCopyMarks = (aliases: readonly string[]): readonly string[] =>
  aliases.some((alias) => alias.startsWith(MARK)) ? aliases.filter((alias) => !alias.startsWith(MARK)) : aliases;

/** The names of a body's faces as the window gets them. */
export function shownNames(faces: readonly FaceName[]): readonly Pick<ResultFace, "key" | "aliases" | "copies">[] {
  const copied = new Set(faces.flatMap((face) => (copiesOf(face).length > 0 ? [stripDuplicateSuffix(face.key)] : [])));
  return faces.map((face) => {
    const { key, aliases } = face;
    const name = stripDuplicateSuffix(key);
    const isOfCopies = name !== key && copied.has(name);
    return { key, aliases: withoutCopyMarks(aliases), ...(isOfCopies && { copies: copiesOf(face).toSorted() }) };
  });
}
