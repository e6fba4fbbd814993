import { tessellationPresets, type MeshResolution } from "#foundation/formats/mesh-files/mesh-resolution.ts";
import type { SelectOption } from "#interface/kit/choices/select-options.ts";

/** `current` says what the meshes on the screen are called there. */
export const resolutionOptions = (current: string): readonly SelectOption<MeshResolution>[] => [
  { value: "current", label: current },
  ...(["coarse", "standard", "fine"] as const).map((value) => ({ value, label: tessellationPresets[value].label })),
];
