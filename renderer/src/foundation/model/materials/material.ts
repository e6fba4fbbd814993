/** A material that a body or a face can be given; the document stores only its id. */
export interface Material {
  readonly id: string;
  readonly name: string;
  readonly category: string;
  /** "#RRGGBB". */
  readonly color: string;
  /** False: a body keeps its own colour and takes only the shading, as with plastics and paints. */
  readonly ownColor: boolean;
  readonly roughness: number;
  readonly metallic: number;
  /** How strongly non-metals reflect. */
  readonly specular: number;
  readonly clearcoat: number;
  /** The share of light that passes through. */
  readonly transmission: number;
  /** The index of refraction. */
  readonly ior: number;
  /** How far light wraps around soft materials. */
  readonly wrap: number;
  /** In grams per cubic centimetre. */
  readonly density?: number;
  /** The colour of the light that it gives off. */
  readonly emissive?: string;
  /** Further words to find it by. */
  readonly keywords: readonly string[];
}

export type Shading = Omit<Material, "id" | "name" | "category" | "color" | "ownColor" | "keywords">;

/** The materials that every reader of project files knows. */
export const BASIC_MATERIAL_IDS: readonly string[] = ["pla", "petg", "metal", "resin"];

export const MATERIAL_DEFAULTS: Shading = {
  roughness: 0.5,
  metallic: 0,
  specular: 0.3,
  clearcoat: 0,
  transmission: 0,
  ior: 1.5,
  wrap: 0.1,
};

export const material = (
  id: string,
  name: string,
  category: string,
  color: string,
  ownColor: boolean,
  shading: Partial<Shading>,
  keywords: readonly string[] = [],
): Material => ({ id, name, category, color, ownColor, ...MATERIAL_DEFAULTS, ...shading, keywords });

export const metalShading = (roughness: number, density?: number): Partial<Shading> => ({
  metallic: 1,
  roughness,
  specular: 0.9,
  wrap: 0,
  ...(density === undefined ? {} : { density }),
});

export const clearShading = (roughness: number, transmission = 0.95, ior = 1.5): Partial<Shading> => ({
  roughness,
  transmission,
  ior,
  specular: 0.6,
  clearcoat: 0.6,
  wrap: 0,
  density: 2.5,
});

/** The colour to show a body in. */
export const materialColour = (bodyColour: string, worn: Material | undefined): string =>
  worn?.ownColor ? worn.color : bodyColour;
