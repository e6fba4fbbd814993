import { BodyEdit, baseKeyOf } from "#kernel/direct/body-edit.ts";
import type { EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext, NamedShape } from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { asPiece } from "#kernel/operations/pieces/join-pieces.ts";

import type { Hollowing } from "../read-shell.ts";

/** Keys may differ in nothing but their counters, which change with every operation: meanwhile each face has its own. */
export const marksOf = ({ faces }: NamedShape, featureId: string): readonly string[] =>
  faces.map((_, index) => `${featureId}:face${index}`);

/**
 * The request for its solid after a change in several goes, in which faces bear their marks. Null where the change
 * answers false or fails, or loses a face that the request speaks of.
 */
export async function editHollowing(
  context: KernelContext,
  state: EvaluationState,
  { solid, openFaces, thicknesses }: Hollowing,
  featureId: string,
  change: (edit: BodyEdit) => Promise<boolean>,
): Promise<Hollowing | null> {
  const marks = marksOf(solid, featureId);
  const marked = solid.faces.map((face, index) => ({ ...face, key: marks[index] ?? face.key, aliases: [] }));
  const edit = new BodyEdit({ context, state, featureId }, asPiece({ ...solid, faces: marked }));
  if (!(await edit.attempt(change))) return null;

  const { shape, faces } = edit.body;
  const origins = faces.map((face) => marks.indexOf(baseKeyOf(face)));
  if ([...openFaces, ...thicknesses.keys()].some((index) => !origins.includes(index))) return null;
  const names = faces.map((face, index) => {
    const origin = solid.faces[origins[index] ?? -1] ?? face;
    return { key: baseKeyOf(origin), aliases: origin.aliases };
  });
  const positions = [...origins.entries()];
  return {
    solid: { shape, faces: context.withKeys(faces, numberFaceNames(names, faces)) },
    openFaces: new Set(positions.flatMap(([index, origin]) => (openFaces.has(origin) ? [index] : []))),
    thicknesses: new Map(
      [...thicknesses].flatMap(([face, own]) =>
        positions.flatMap(([index, origin]): readonly [number, number][] => (origin === face ? [[index, own]] : [])),
      ),
    ),
  };
}
