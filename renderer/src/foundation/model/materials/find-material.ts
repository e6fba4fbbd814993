import { MATERIALS } from "./catalogue.ts";
import type { Material } from "./material.ts";

const materialsById: ReadonlyMap<unknown, Material> = new Map(MATERIALS.map((entry) => [entry.id, entry]));

export const MATERIAL_CATEGORIES: readonly string[] = [...new Set(MATERIALS.map((entry) => entry.category))];

export const getMaterial = (id: string | undefined): Material | undefined => materialsById.get(id);

export const isMaterialId = (value: unknown): value is string => materialsById.has(value);

/** The materials in which every word of the query occurs, in the order of the catalogue; all for an empty query. */
export function searchMaterials(query: string): readonly Material[] {
  const words = query.toLowerCase().split(/\s+/).filter(Boolean);
  return MATERIALS.filter(({ name, category, keywords, id }) => {
    const text = [name, category, ...keywords, id].join(" ").toLowerCase();
    return words.every((word) => text.includes(word));
  });
}
