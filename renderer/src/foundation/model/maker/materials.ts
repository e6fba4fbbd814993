/** What snap-fits and living hinges are printed of. */
export interface MakerMaterial {
  readonly id: string;
  readonly label: string;
  /** In megapascals. */
  readonly modulus: number;
  /** The strain that a snap-fit may take again and again. */
  readonly snapStrain: number;
  readonly yieldStrain: number;
  readonly friction: number;
  /** The strips that fold without breaking, in millimetres; null for a material that is too brittle. */
  readonly hingeThickness: readonly [min: number, max: number] | null;
}

// prettier-ignore
export const MAKER_MATERIALS = [
  { id: "pla", label: "PLA", modulus: 3500, snapStrain: 0.015, yieldStrain: 0.025, friction: 0.5, hingeThickness: null },
  { id: "petg", label: "PETG", modulus: 2100, snapStrain: 0.025, yieldStrain: 0.045, friction: 0.5, hingeThickness: [0.5, 0.8] },
  { id: "abs", label: "ABS / ASA", modulus: 2200, snapStrain: 0.02, yieldStrain: 0.035, friction: 0.5, hingeThickness: null },
  { id: "pp", label: "PP", modulus: 1300, snapStrain: 0.05, yieldStrain: 0.1, friction: 0.3, hingeThickness: [0.3, 0.6] },
  { id: "nylon", label: "Nylon (PA)", modulus: 1800, snapStrain: 0.035, yieldStrain: 0.06, friction: 0.35, hingeThickness: [0.4, 0.8] },
  { id: "tpu", label: "TPU", modulus: 30, snapStrain: 0.3, yieldStrain: 0.5, friction: 0.6, hingeThickness: [0.6, 2] },
] as const satisfies readonly MakerMaterial[];

export type MakerMaterialId = (typeof MAKER_MATERIALS)[number]["id"];

export const MAKER_MATERIAL_IDS = MAKER_MATERIALS.map(({ id }) => id);
