/** Density in g/cm³, cost in the currency of the settings. */
export const printMaterials = [
  { id: "PLA", label: "PLA", density: 1.24, costPerKg: 20 },
  { id: "PETG", label: "PETG", density: 1.27, costPerKg: 22 },
  { id: "ABS", label: "ABS", density: 1.04, costPerKg: 22 },
  { id: "TPU", label: "TPU", density: 1.21, costPerKg: 35 },
] as const;

type PrintMaterial = (typeof printMaterials)[number];
/**
 * "custom" has no row in the table, so `printMaterialById` gives undefined for it and the caller
 * must supply its own density and cost.
 */
export type PrintMaterialId = PrintMaterial["id"] | "custom";

/**
 * Takes unknown so that a stored value can be looked up before it has been checked.
 */
export const printMaterialById = (id: unknown): PrintMaterial | undefined =>
  printMaterials.find((material) => material.id === id);
