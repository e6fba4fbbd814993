import { sameContent } from "./same-content.ts";

/** New values for some fields; `undefined` takes an optional one away. */
export type FieldChanges<Fields> = {
  readonly [Name in keyof Fields as string extends Name ? never : Name]?:
    | Fields[Name]
    | (undefined extends Fields[Name] ? undefined : never);
};

/** The very record where nothing changes. */
export function withFields<Whole extends Fields, Fields extends object = Whole>(
  record: Whole,
  changes: NoInfer<FieldChanges<Fields>>,
): Whole {
  const differing = Object.entries(changes).filter(([name, value]) => !sameContent(Reflect.get(record, name), value));
  if (differing.length === 0) return record;
  const changed = { ...record };
  for (const [name, value] of differing) {
    if (value === undefined) Reflect.deleteProperty(changed, name);
    else Reflect.set(changed, name, value);
  }
  return changed;
}

/** For an optional field that is absent rather than empty. */
export const nonEmpty = <Item>(list: readonly Item[] | undefined): readonly Item[] | undefined =>
  list?.length ? list : undefined;
