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
  const borders = [...recordsOfType(records.values(), ["ADVANCED_FACE"])].flatMap(({ values: [, bounds, surface] }) =>
    refsOf(bounds).map((id) => ({ id, steps: stepsOf(id), isOnTorus: records.has(refOf(surface) ?? 0) })),
  );
  const edges = new Map<number | undefined, { balance: number; tori: number }>();
  for (const { steps, isOnTorus } of borders) {
    for (const { edge, way } of steps) {
      const { balance, tori } = edges.get(edge) ?? { balance: 0, tori: 0 };
      edges.set(edge, { balance: balance + way, tori: tori + (isOnTorus ? 1 : 0) });
    }
  }

  const turned = new Set<number>();
  for (const { id, steps } of borders.filter(({ isOnTorus }) => isOnTorus)) {
    const isSeam = (edge: number | undefined) => steps.filter((step) => step.edge === edge).length > 1;
    const others = steps.filter(({ edge }) => !isSeam(edge));
    const wrong = others.filter(({ edge }) => Math.abs(edges.get(edge)?.balance ?? 0) > 1);
    if (wrong.length === 0) continue;
    if (wrong.length === others.length) turned.add(id);
    // Between two tori nothing tells which one is wrong.
    else if (others.every(({ edge }) => edges.get(edge)?.tori === 1)) for (const step of wrong) turned.add(step.id);
  }
  if (turned.size === 0) return text;
  return text.replaceAll(/^#(\d+) = (?:FACE_BOUND|FACE_OUTER_BOUND|ORIENTED_EDGE)[^;]*/gmu, (record, id) =>
    turned.has(Number(id)) ? record.replace(/\.[TF]\.(?=\)$)/u, (way) => (way === ".T." ? ".F." : ".T.")) : record,
  );
}
