import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";

/** Whether a cut or a join has left the solid as it was: the tool lies beside it, or what was to be added inside. */
export function changesNothing({ volumeOf }: KernelContext, before: NamedShape, after: NamedShape): boolean {
  // In a large body the volume of a small hole drowns, but not its faces.
  if (before.faces.length !== after.faces.length) return false;
  const volume = volumeOf(before.shape);
  return Math.abs(volume - volumeOf(after.shape)) <= 1e-9 * Math.max(1, volume);
}
