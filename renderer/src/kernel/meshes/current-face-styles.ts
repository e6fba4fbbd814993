import type { FaceStyle, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

type FaceStyles = Readonly<Record<string, FaceStyle>>;

/** Styles by the names that faces had when they were painted; later steps may have renamed or divided them. */
export function currentFaceStyles(
  styles: FaceStyles,
  faces: readonly Pick<ResultFace, "key" | "aliases">[],
): FaceStyles {
  const known = new Map(Object.entries(styles));
  const current = faces.flatMap(({ key, aliases }) => {
    const name = [key, ...aliases, stripDuplicateSuffix(key)].find((candidate) => known.has(candidate));
    const style = name === undefined ? undefined : known.get(name);
    return style ? [[key, style] as const] : [];
  });
  return Object.fromEntries(current);
}

/** The styles of a body for a moved copy, whose faces keep their order while the counters in their names may change. */
export function movedFaceStyles(
  { faceStyles, faces }: Pick<BodyRecord, "faceStyles" | "faces">,
  moved: readonly FaceRecord[],
): Pick<BodyRecord, "faceStyles"> {
  if (!faceStyles) return {};
  const current = currentFaceStyles(faceStyles, faces);
  const styles = moved.flatMap(({ key }, index) => {
    const style = current[faces[index]?.key ?? ""];
    return style ? [[key, style] as const] : [];
  });
  return { faceStyles: Object.fromEntries(styles) };
}
