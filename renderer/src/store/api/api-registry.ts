import type { JsonSchema } from "#foundation/basics/json-schema/json-schema.ts";
import { orderedGroups, type OrderedGroup } from "#foundation/basics/registry/ordered-groups.ts";

import type { ApiContribution, ApiFeatureKindSpec, ApiMethod, ApiMethodSpec } from "./api-contribution.ts";

const methods = orderedGroups<ApiMethod>("API method");
const defs = orderedGroups<JsonSchema>("API $defs entry");
const featureKinds = orderedGroups<ApiFeatureKindSpec>("API feature kind");

type Merged<Entry> = Record<string, Entry>;

/** Without a prototype, or clients could ask for a method called "constructor". */
const emptyRecord = <Entry>(): Merged<Entry> => Object.create(null);

const methodSpecs = emptyRecord<ApiMethodSpec>();
const schemaDefs = emptyRecord<JsonSchema>();
const kindSpecs = emptyRecord<ApiFeatureKindSpec>();

// Whoever holds one of these records sees later registrations in it.
export const apiMethodSpecs = (): Readonly<Merged<ApiMethodSpec>> => methodSpecs;
export const apiSchemaDefs = (): Readonly<Merged<JsonSchema>> => schemaDefs;
export const apiFeatureKindSchemas = (): Readonly<Merged<ApiFeatureKindSpec>> => kindSpecs;

export const getApiHandler = (method: string): ApiMethod["handler"] => methods.get(method)?.handler;

/** Adds the whole contribution or, when one of its names is taken, nothing of it. */
export function registerApi(module: string, contribution: ApiContribution): void {
  const group = <Entry>(order: number, entries: Readonly<Record<string, Entry>>): OrderedGroup<Entry> => ({
    order,
    module,
    entries: Object.entries(entries),
  });
  const newMethods = (contribution.methods ?? []).map((added) => group(added.order, added.methods));
  const newDefs = (contribution.defs ?? []).map((added) => group(added.order, added.defs));
  const newKinds = (contribution.featureKinds ?? []).map((added) => group(added.order, added.kinds));
  methods.check(newMethods);
  defs.check(newDefs);
  featureKinds.check(newKinds);

  methods.add(newMethods);
  defs.add(newDefs);
  featureKinds.add(newKinds);
  refill(
    methodSpecs,
    methods.entries().map(([name, { spec }]) => [name, spec]),
  );
  refill(schemaDefs, defs.entries());
  refill(kindSpecs, featureKinds.entries());
}

/** From empty, since a record lists its entries in the order in which they were added. */
function refill<Entry>(record: Merged<Entry>, entries: readonly (readonly [string, Entry])[]): void {
  for (const name of Object.keys(record)) delete record[name];
  for (const [name, entry] of entries) record[name] = entry;
}
