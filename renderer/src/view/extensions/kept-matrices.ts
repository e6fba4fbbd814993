import type { BodyTransforms as ExactTransforms } from "#foundation/model/body-transforms/body-transforms.ts";
import type { BodyTransforms } from "#view/scene/scene-inputs.ts";

/**
 * Turns exact places into those of the 3D view. A body that stays where it was keeps its matrix, and so all that the
 * view has worked out from it.
 */
export function keepMatrices(): (placed: ExactTransforms) => BodyTransforms | null {
  let shown: BodyTransforms | null = null;
  return (placed) => {
    const former = shown;
    shown =
      placed.size === 0
        ? null
        : new Map(
            [...placed].map(([id, exact]) => {
              const matrix = former?.get(id);
              const stays = matrix?.every((value, index) => value === Math.fround(exact[index] ?? 0));
              return [id, matrix && stays ? matrix : Float32Array.from(exact)];
            }),
          );
    return shown;
  };
}
