import type { FeatureRecord } from "#foundation/model/document/project-document.ts";

type AllocateId = (kind: string, reserved: ReadonlySet<string>) => string;

/**
 * Begins series of ids for new steps. All series are alike, so that the kernel knows the steps of the second History
 * from the first.
 */
export function repeatableIds(features: readonly FeatureRecord[], allocate: AllocateId) {
  const taken = new Set(features.map(({ id }) => id));
  const made = new Map<string, string>();
  return () => {
    const counts = new Map<string, number>();
    return (kind: string): string => {
      const count = counts.get(kind) ?? 0;
      counts.set(kind, count + 1);
      const known = made.get(`${kind} ${count}`);
      if (known !== undefined) return known;
      const id = allocate(kind, taken);
      taken.add(id);
      made.set(`${kind} ${count}`, id);
      return id;
    };
  };
}
