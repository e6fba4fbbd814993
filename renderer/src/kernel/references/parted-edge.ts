import type { EdgeRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { compareText, creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

// A wall that is flush with the end of its plate has one face with it, which bears the plate's name. The wall's upper
// edge there is called after both then, and stays with the wall once that gets another length.

/** What an edge with these faces is called once they part; nothing where it keeps its name. */
export function keyAfterParting(sides: readonly FaceName[]): string | undefined {
  const [first, second] = sides;
  if (!first || !second) return undefined;
  const own = ownName(first, second) ?? ownName(second, first);
  return own?.toSorted(compareText).join("|");
}

/** With the name that the face has from the step that made the other one. */
function ownName({ key, aliases }: FaceName, other: FaceName): readonly string[] | undefined {
  const step = creatingFeatureOf(other.key);
  const own = creatingFeatureOf(key) === step ? undefined : aliases.find((alias) => creatingFeatureOf(alias) === step);
  return own === undefined ? undefined : [own, other.key];
}

/** The reference as it is to be looked for, its faces having parted or not. */
export function afterParting(recorded: EdgeRef, edgesWithKey: (key: string) => readonly number[]): EdgeRef {
  const { parted, ...signature } = recorded.signature;
  if (parted === undefined) return recorded;
  const own = edgesWithKey(parted);
  const isParted = own.length > 0 && !edgesWithKey(recorded.key).some((edge) => own.includes(edge));
  return isParted ? { ...recorded, key: parted, signature } : recorded;
}
