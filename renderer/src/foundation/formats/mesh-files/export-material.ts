/*
 * Resolves the look of bodies into plain material values that file writers can use without the
 * model. The steps yield a material id and an opacity per body; these, together with the body's
 * colour and face styles, pass through exportMaterialFor, once for the body and once for each
 * styled face.
 */
import { bodyMaterialIds, bodyOpacities } from "#foundation/model/appearance/body-appearance.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { getMaterial } from "#foundation/model/materials/find-material.ts";
import { materialColour } from "#foundation/model/materials/material.ts";

import type { ExportBody } from "./export-request.ts";

/** A material as files hold it that show one. What is absent has its usual value. */
export interface ExportMaterial {
  readonly name: string;
  /** "#RRGGBB". */
  readonly color: string;
  readonly opacity: number;
  readonly metallic: number;
  readonly roughness: number;
  readonly transmission?: number;
  readonly ior?: number;
  readonly clearcoat?: number;
  readonly emissive?: string;
}

export interface BodyWithMaterials extends Pick<ExportBody, "id" | "name" | "mesh" | "faces"> {
  readonly material: ExportMaterial;
  /** By face key, where faces look different from their body. */
  readonly faceMaterials?: ReadonlyMap<string, ExportMaterial>;
}

/**
 * An index of refraction within 1e-6 of this is left out of the result.
 */
const USUAL_IOR = 1.5;

export function exportMaterialFor(colour: string, materialId: string | undefined, opacity: number): ExportMaterial {
  const material = getMaterial(materialId);
  // Without a known material the colour is kept as it is, as matt plastic.
  if (!material) return { name: "Plastic", color: colour, opacity, metallic: 0, roughness: 0.6 };
  const { name, metallic, roughness, transmission, ior, clearcoat, emissive } = material;
  // Spreading false adds no key, so usual values are absent rather than undefined.
  return {
    name,
    color: materialColour(colour, material),
    opacity,
    metallic,
    roughness,
    ...(transmission > 0 && { transmission }),
    ...(Math.abs(ior - USUAL_IOR) > 1e-6 && { ior }),
    ...(clearcoat > 0 && { clearcoat }),
    ...(emissive !== undefined && { emissive }),
  };
}

/** The bodies with what the appearance steps say of them. */
export function exportBodiesWithMaterials(
  bodies: readonly ExportBody[],
  features: readonly FeatureRecord[],
): readonly BodyWithMaterials[] {
  const materialIds = bodyMaterialIds(features);
  const opacities = bodyOpacities(features);
  return bodies.map(({ id, name, mesh, faces, color, faceStyles = {} }) => {
    const materialId = materialIds.get(id);
    // Opaque unless a step says otherwise.
    const opacity = opacities.get(id) ?? 1;
    // Colour and material fall back to the body's separately, while the opacity is the body's even
    // for a face with its own material. A face styled just "#111111" on a silk body becomes silk
    // in that colour.
    const styled = Object.entries(faceStyles).map(
      ([key, style]) => [key, exportMaterialFor(style.color ?? color, style.material ?? materialId, opacity)] as const,
    );
    return {
      id,
      name,
      mesh,
      faces,
      material: exportMaterialFor(color, materialId, opacity),
      ...(styled.length > 0 && { faceMaterials: new Map(styled) }),
    };
  });
}
