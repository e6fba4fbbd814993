/*
 * Lists printers with their build sizes and tells whether a part fits such a volume, as it stands
 * or turned. The choices are the printer ids plus "none" and "custom", which have no row, so
 * `printerVolumeById` gives undefined for both.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";

export const printerVolumes = [
  { id: "bambuX1", label: "Bambu Lab X1", size: [256, 256, 256] },
  { id: "bambuP1", label: "Bambu Lab P1", size: [256, 256, 256] },
  { id: "prusaMk4", label: "Prusa MK4", size: [250, 210, 220] },
  { id: "ender3", label: "Creality Ender-3", size: [220, 220, 250] },
] as const;

type PrinterVolume = (typeof printerVolumes)[number];
export type BuildVolumeChoice = PrinterVolume["id"] | "none" | "custom";

export const buildVolumeChoices: readonly BuildVolumeChoice[] = [
  "none",
  ...printerVolumes.map(({ id }) => id),
  "custom",
];

export const printerVolumeById = (id: unknown): PrinterVolume | undefined =>
  printerVolumes.find((printer) => printer.id === id);

export interface BuildVolumeFit {
  readonly fits: boolean;
  /** Turned by 90° about Z. */
  readonly fitsRotated: boolean;
}

export function fitsBuildVolume([x, y, z]: Vec3, volume: Vec3): BuildVolumeFit {
  // The slack lets through a size that rounding has pushed just over the limit.
  const within = (size: Vec3): boolean => size.every((length, axis) => length <= (volume[axis] ?? 0) + 1e-6);
  // Turning swaps x and y but not the height, so a part that is too tall fails both ways.
  return { fits: within([x, y, z]), fitsRotated: within([y, x, z]) };
}
