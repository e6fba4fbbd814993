import { COLOUR_TYPES, partColours } from "./part-colours.ts";
import { scanStepFile } from "./scan-step-file.ts";
import { OWNER_TYPES, productsOfRepresentations, shapeOwners } from "./shape-owners.ts";
import { recordsOfType, refOf, textOf, type StepParameters, type StepRecord } from "./step-record.ts";

/** A part or an assembly of a STEP file; what is used several times is there as often. */
export interface StepProductNode {
  /** The number of its product definition. */
  readonly pd: number;
  /** The place of that record in the file. */
  readonly pdIndex: number;
  /** Empty when the file gives none. */
  readonly name: string;
  /** Materials and documents are products without one. */
  readonly hasShape: boolean;
  /** "#RRGGBB". */
  readonly color?: string;
  readonly children: readonly StepUsage[];
}

/** What an assembly is made of. */
export interface StepUsage {
  /** The number of the record that places the part or assembly. */
  readonly nauo: number;
  readonly nauoIndex: number;
  readonly instanceName: string;
  readonly node: StepProductNode;
}

export interface StepStructure {
  readonly roots: readonly StepProductNode[];
  readonly recordCount: number;
}

const PRODUCTS = ["PRODUCT"];
const FORMATIONS = ["PRODUCT_DEFINITION_FORMATION", "PRODUCT_DEFINITION_FORMATION_WITH_SPECIFIED_SOURCE"];
const DEFINITIONS = [
  "PRODUCT_DEFINITION",
  "PRODUCT_DEFINITION_WITH_ASSOCIATED_DOCUMENTS",
  "COMPOSITE_ASSEMBLY_DEFINITION",
];
const USAGES = ["NEXT_ASSEMBLY_USAGE_OCCURRENCE"];
const WANTED_TYPES: ReadonlySet<string> = new Set([
  ...PRODUCTS,
  ...FORMATIONS,
  ...DEFINITIONS,
  ...USAGES,
  ...OWNER_TYPES,
  ...COLOUR_TYPES,
]);

interface Usage {
  readonly record: StepRecord;
  readonly part: number;
  readonly instanceName: string;
}

/** The parts of a STEP file with names and colours, as its assemblies hold them. */
export function readStepProductStructure(text: string): StepStructure {
  const { records: byId, recordCount } = scanStepFile(text, WANTED_TYPES);
  const records = [...byId.values()];
  const names = productNames(records);
  const usages = usagesByAssembly(records, names);
  const represented = productsOfRepresentations(records, (definition) => names.has(definition));
  const withShape = new Set(represented.values());
  const colours = partColours(byId, shapeOwners(records, represented));

  const nodeOf = (pd: number, path: ReadonlySet<number>): StepProductNode => {
    const color = colours.get(pd);
    // An assembly that holds itself ends where it comes up again.
    const parts = (usages.get(pd) ?? []).filter(({ part }) => !path.has(part));
    return {
      pd,
      pdIndex: byId.get(pd)?.index ?? 0,
      name: names.get(pd) ?? "",
      hasShape: withShape.has(pd),
      ...(color !== undefined && { color }),
      children: parts.map(({ record, part, instanceName }) => ({
        nauo: record.id,
        nauoIndex: record.index,
        instanceName,
        node: nodeOf(part, new Set([...path, part])),
      })),
    };
  };
  const used = new Set([...usages.values()].flat().map(({ part }) => part));
  const roots = [...names.keys()].filter((pd) => !used.has(pd));
  return { roots: roots.map((pd) => nodeOf(pd, new Set([pd]))), recordCount };
}

/** By the numbers of the product definitions that are part of the structure, in the order of the file. */
function productNames(records: readonly StepRecord[]): ReadonlyMap<number, string> {
  const names = new Map<number | undefined, string>();
  for (const { id, values } of recordsOfType(records, PRODUCTS)) names.set(id, nameIn(values));
  const formations = new Map<number, string>();
  for (const { id, values } of recordsOfType(records, FORMATIONS)) {
    formations.set(id, names.get(refOf(values[2])) ?? "");
  }
  const definitions = new Map<number, string>();
  for (const { id, values } of recordsOfType(records, DEFINITIONS)) {
    const formation = refOf(values[2]);
    if (formation !== undefined) definitions.set(id, formations.get(formation) ?? "");
  }
  return definitions;
}

function usagesByAssembly(
  records: readonly StepRecord[],
  products: ReadonlyMap<number, string>,
): ReadonlyMap<number, readonly Usage[]> {
  const usages = new Map<number, Usage[]>();
  for (const record of recordsOfType(records, USAGES)) {
    const [, , , assembly, part] = record.values.map(refOf);
    if (assembly === undefined || part === undefined || !products.has(assembly) || !products.has(part)) continue;
    const siblings = usages.get(assembly) ?? [];
    siblings.push({ record, part, instanceName: nameIn(record.values) });
    usages.set(assembly, siblings);
  }
  return usages;
}

/** The name, or else the identifier before it. */
const nameIn = ([id, name]: StepParameters): string => textOf(name) || textOf(id);
