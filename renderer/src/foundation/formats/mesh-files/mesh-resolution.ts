/** How finely curved faces are meshed for a file: within so many millimetres and radians. */
export const tessellationPresets = {
  coarse: { tolerance: 0.1, angularTolerance: 0.5, label: "Coarse (0.1 mm, 29°)" },
  standard: { tolerance: 0.025, angularTolerance: 0.25, label: "Standard (0.025 mm, 14°)" },
  fine: { tolerance: 0.005, angularTolerance: 0.1, label: "Fine (0.005 mm, 6°)" },
} as const;

/** "current" takes the meshes that are on the screen. */
export type MeshResolution = "current" | keyof typeof tessellationPresets;

export const isMeshResolution = (value: unknown): value is MeshResolution =>
  value === "current" || (typeof value === "string" && Object.hasOwn(tessellationPresets, value));
