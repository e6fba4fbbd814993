/*
 * Makes the numbered rows of a parts list out of a scene, its bodies and the feature steps. Bodies
 * are first gathered in groups, one for each component and each loose body, while the copies that
 * instance steps made only raise a group's count. What is bought is then split off from its
 * component, and each group that is left becomes a row. All groups must be there before the
 * instance steps are read, since a copy is traced back to the group of its original.
 */
import { round3 } from "#foundation/basics/math/round3.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import {
  appearanceMaterials,
  DEFAULT_BOM_DENSITY,
  fastenerDesignation,
} from "#foundation/model/assembly/bill-of-materials.ts";
import { bodiesByPart } from "#foundation/model/assembly/component-bodies.ts";
import { componentKey, componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { getFeatureKind } from "#foundation/model/document/feature-kinds.ts";
import { featureBodyId, type FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { instanceSourceBodyIds } from "#foundation/model/feature-kinds/assembly/component-instance.ts";
import { isFastener, type FastenerFeature } from "#foundation/model/feature-kinds/maker/standard-parts.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";
import type { Provenance } from "#foundation/model/provenance/provenance.ts";

export interface BomRow {
  readonly item: number;
  readonly name: string;
  readonly quantity: number;
  readonly designation: string | null;
  readonly description: string | null;
  readonly material: string | null;
  /** Grams of one piece. */
  readonly mass: number;
  /**
   * A library part goes before a catalogue part, and that before an import; what has neither a
   * fastener nor provenance is modelled.
   */
  readonly source: "library" | "catalog" | "import" | "modelled";
  readonly catalogPart?: { readonly catalog: string; readonly partId: string; readonly sha256?: string };
  readonly licence: string | null;
  readonly provenance: Pick<Provenance, "title" | "sourceUrl" | "author"> | null;
  readonly componentId: string | null;
  readonly bodyIds: readonly string[];
  readonly line: string;
}

/** Under the name that the user knows it by. */
export interface BomBody extends Pick<ResultBody, "id" | "name" | "createdBy" | "volume" | "instance"> {
  readonly provenance?: Provenance | undefined;
}

interface Group {
  readonly name: string;
  readonly componentId: string | null;
  readonly bodies: readonly BomBody[];
  /**
   * Without the original itself; raised while the instance steps are read.
   */
  copies: number;
}

/** A scaled or split one is no longer what can be bought. */
const COPYING_KINDS: ReadonlySet<string> = new Set(["transform", "translate", "pattern", "mirror"]);

/** By body the library part that it is, also where it was copied. */
function fastenersByBody(features: readonly FeatureRecord[]): ReadonlyMap<string, FastenerFeature> {
  const fasteners = new Map<string, FastenerFeature>();
  for (const step of features) {
    if (isFastener(step)) fasteners.set(featureBodyId(step.id), step);
    // Other kinds give an empty object here, so that nothing is looped over. The steps have to be
    // read in their order: a mirrored copy of a moved screw is found only because the moved one
    // was entered before.
    const { ids = [], copyIds } = (COPYING_KINDS.has(step.kind) && getFeatureKind(step.kind)?.bodyList?.(step)) || {};
    for (const [place, id] of ids.entries()) {
      const original = fasteners.get(id);
      if (original && copyIds) for (const copyId of copyIds(id, place)) fasteners.set(copyId, original);
    }
  }
  return fasteners;
}

export function buildBom(
  scene: AssemblyScene,
  bodies: readonly BomBody[],
  features: readonly FeatureRecord[],
): readonly BomRow[] {
  const fasteners = fastenersByBody(features);
  const materials = appearanceMaterials(features);
  const isBought = ({ id, provenance }: BomBody): boolean => fasteners.has(id) || provenance !== undefined;

  const rowGroups = groupsOf(scene, bodies).flatMap((group) => splitGroup(group, isBought));
  return rowGroups.map((group, index) => {
    // After the split a fastener is alone in its group, so the first body tells enough.
    const fastener = fasteners.get(group.bodies[0]?.id ?? "");
    // The first body that has a material gives it to the whole row, also for the mass.
    const [materialId] = group.bodies.flatMap(({ id }) => materials.get(id) ?? []);
    return rowOf(index + 1, group, fastener && fastenerDesignation(fastener), materialId);
  });
}

/** The components, then the loose bodies, each with the copies that were made of it. */
function groupsOf(
  { assembly, membership, instanceSteps }: AssemblyScene,
  bodies: readonly BomBody[],
): readonly Group[] {
  const byPart = bodiesByPart(membership, bodies);
  const groups = new Map<string, Group>();
  for (const { id: componentId, name } of assembly.components) {
    const key = componentKey(componentId);
    // A component without bodies is kept for now, since instances may still count for it.
    groups.set(key, { name, componentId, bodies: byPart.get(key) ?? [], copies: 0 });
  }
  for (const body of bodies) {
    // Bodies of components are in their groups already, and those made by an instance step are
    // counted as copies instead of getting a row.
    if (membership.ownerOf.has(body.id) || instanceSteps.some(({ id }) => id === body.createdBy)) continue;
    groups.set(`body:${body.id}`, { name: body.name, componentId: null, bodies: [body], copies: 0 });
  }

  const originals = new Map(bodies.map(({ id, instance }) => [id, instance?.sourceBodyId]));
  const partOf = (bodyId: string): string => membership.ownerOf.get(bodyId) ?? `body:${bodyId}`;
  /** A copy of a copy counts for the original. */
  const groupOf = (bodyId: string): Group | undefined => {
    const original = originals.get(bodyId);
    // Goes back from copy to source until a body has a group, and ends without one at a body that
    // is no copy.
    return groups.get(partOf(bodyId)) ?? (original === undefined ? undefined : groupOf(original));
  };
  for (const step of instanceSteps) {
    const { id: featureId, source, placements } = step;
    // Only placements whose copy is in the scene count: a failed step with five placements adds 0.
    const copies = placements.filter((_, index) =>
      membership.bodies.has(componentRefKey({ kind: "instance", featureId, index })),
    ).length;
    const component = source.kind === "component" ? groups.get(componentRefKey(source)) : undefined;
    // Keyed by part, so that two source bodies of one component raise its count once per copy, not
    // twice.
    const onePerPart = new Map(instanceSourceBodyIds(step).map((bodyId) => [partOf(bodyId), groupOf(bodyId)]));
    for (const group of component ? [component] : onePerPart.values()) if (group) group.copies += copies;
  }
  return [...groups.values()];
}

/** What is bought rather than made gets a row of its own. */
function splitGroup(group: Group, isBought: (body: BomBody) => boolean): readonly Group[] {
  const { componentId, bodies, copies } = group;
  // A lone body needs no split; a group with neither bodies nor copies gets no row.
  if (bodies.length <= 1) return bodies.length + copies > 0 ? [group] : [];
  const own = bodies.filter((body) => !isBought(body));
  // Each bought body takes over the component's count: a motor in a component that was copied 3
  // times is needed 4 times.
  const bought = bodies.filter(isBought).map((body) => ({ name: body.name, componentId, bodies: [body], copies }));
  return own.length > 0 ? [{ ...group, bodies: own }, ...bought] : bought;
}

function rowOf(
  item: number,
  { name, componentId, bodies, copies }: Group,
  fastener: ReturnType<typeof fastenerDesignation> | undefined,
  materialId: string | undefined,
): BomRow {
  const [provenance] = bodies.flatMap((body) => body.provenance ?? []);
  const { catalog, partId, sha256, title, sourceUrl, author, license } = provenance ?? {};
  const catalogPart = !fastener && catalog && partId ? { catalog, partId, ...(sha256 && { sha256 }) } : undefined;
  const material = getMaterial(materialId);
  // A volume of 1000 at a density of 1.24 gives 1000 × 1.24 / 1000 = 1.24 grams. The bodies of a
  // component are weighed together, as one piece.
  const volume = bodies.reduce((sum, body) => sum + body.volume, 0);
  // However many bodies a component has, it is one piece: 2 bodies and 3 copies give 4, and no
  // body and 3 copies give 3.
  const quantity = Math.min(1, bodies.length) + copies;
  const outsideSource = catalogPart ? "catalog" : provenance && "import";
  return {
    item,
    name,
    quantity,
    designation: fastener?.designation ?? (catalogPart ? `${catalog} ${partId}` : null),
    description: fastener?.description ?? (catalogPart && title) ?? null,
    material: material?.name ?? materialId ?? null,
    mass: round3((volume * (material?.density ?? DEFAULT_BOM_DENSITY)) / 1000),
    source: fastener ? "library" : (outsideSource ?? "modelled"),
    ...(catalogPart && { catalogPart }),
    licence: license ?? null,
    provenance: provenance
      ? { ...(title && { title }), ...(sourceUrl && { sourceUrl }), ...(author && { author }) }
      : null,
    componentId,
    bodyIds: bodies.map(({ id }) => id),
    line: `${fastener?.designation ?? name} × ${quantity}`,
  };
}
