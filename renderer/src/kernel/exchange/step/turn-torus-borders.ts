import { scanStepFile } from "#foundation/formats/step/scan-step-file.ts";
import { isTrue, recordsOfType, refOf, refsOf, valuesIn } from "#foundation/formats/step/step-record.ts";

const BORDERS = ["FACE_BOUND", "FACE_OUTER_BOUND"];
const WANTED = new Set(["ADVANCED_FACE", "TOROIDAL_SURFACE", "EDGE_LOOP", "ORIENTED_EDGE", ...BORDERS]);

/**
 * The file with the borders of tori the right way round. The two faces beside an edge have to run along it in opposite
 * directions; where a torus has a left-handed axis, as at the rounded foot of a boss, the library's writer turns its
 * border round, or just the ring within a longer one. Readers may take such a face for the rest of its torus.
 */
export function turnTorusBorders(text: string): string {
  if (!text.includes("TOROIDAL_SURFACE")) return text;
  const { records } = scanStepFile(text, WANTED);
  const valuesOf = valuesIn(records);
  const stepsOf = (border: number) => {
    const [, loop, isAlong] = valuesOf(border, BORDERS) ?? [];
    return refsOf(valuesOf(refOf(loop), ["EDGE_LOOP"])?.[1]).map((id) => {
      const [, , , edge, isForward] = valuesOf(id, ["ORIENTED_EDGE"]) ?? [];
      return { id, edge: refOf(edge), way: isTrue(isForward) === isTrue(isAlong) ? 1 : -1 };
    });
  };
  /** Of each edge, how much more often faces run forwards along it than backwards. */
  const balance = new Map<number | undefined, number>();
  const borders = [...recordsOfType(records.values(), ["ADVANCED_FACE"])].flatMap(({ values: [, bounds, surface] }) =>
    refsOf(bounds).map((id) => ({ id, steps: stepsOf(id), isOnTorus: records.has(refOf(surface) ?? 0) })),
  );
  for (const { edge, way } of borders.flatMap(({ steps }) => steps)) balance.set(edge, (balance.get(edge) ?? 0) + way);

  const turned = new Set<number>();
  const turn = (id: number, steps: ReturnType<typeof stepsOf>): void => {
    turned.add(id);
    for (const { edge, way } of steps) balance.set(edge, (balance.get(edge) ?? 0) - 2 * way);
  };
  const isWrong = ({ edge }: { readonly edge: number | undefined }): boolean => Math.abs(balance.get(edge) ?? 0) > 1;
  const onTori = borders
    .filter(({ isOnTorus }) => isOnTorus)
    .map(({ id, steps }) => {
      const isSeam = (edge: number | undefined): boolean => steps.filter((step) => step.edge === edge).length > 1;
      return { id, steps: steps.filter(({ edge }) => !isSeam(edge)) };
    });
  for (const { id, steps } of onTori) if (steps.length > 0 && steps.every(isWrong)) turn(id, steps);
  // Of two rings alone, nothing tells which one is right.
  for (const { steps } of onTori) {
    if (steps.length > 2) for (const step of steps.filter(isWrong)) turn(step.id, [step]);
  }
  if (turned.size === 0) return text;
  return text.replaceAll(/^#(\d+) = (?:FACE_BOUND|FACE_OUTER_BOUND|ORIENTED_EDGE)[^;]*/gmu, (record, id) =>
    turned.has(Number(id)) ? record.replace(/\.[TF]\.(?=\)$)/u, (way) => (way === ".T." ? ".F." : ".T.")) : record,
  );
}
