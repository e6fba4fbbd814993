import { BOUNDS, FACE_BOUNDS, FACES, scanFaces } from "./face-records.ts";
import { StatementWriter } from "./splines/statement-writer.ts";
import { isTrue, recordsOfType, refOf, refsOf, valuesIn } from "./step-record.ts";

/** An edge as a border runs along it. */
interface Step {
  readonly id: number;
  readonly edge: number | undefined;
  readonly start: number | undefined;
  readonly end: number | undefined;
}

/**
 * The file without the seams of balls that an opening cuts in two, such as a pocket in a wall. Readers draw their own; of
 * these some take the rim of the opening for that of what was cut out. A pole on the ball tells them which it is.
 */
export function withoutBallSeams(text: string): string {
  if (!text.includes("SPHERICAL_SURFACE")) return text;
  const { records, highestId, end: endOfRecords } = scanFaces(text);
  const valuesOf = valuesIn(records);
  const stepsOf = (loop: number | undefined): readonly Step[] =>
    refsOf(valuesOf(loop, ["EDGE_LOOP"])?.[1]).map((id) => {
      const [, , , edge, isForward] = valuesOf(id, ["ORIENTED_EDGE"]) ?? [];
      const [, first, last] = (valuesOf(refOf(edge), ["EDGE_CURVE"]) ?? []).map(refOf);
      const [start, end] = isTrue(isForward) ? [first, last] : [last, first];
      return { id, edge: refOf(edge), start, end };
    });
  const writer = new StatementWriter(highestId, undefined);
  const bounds = new Map<number, readonly number[]>();
  for (const { id, values } of recordsOfType(records.values(), FACES)) {
    if (!valuesOf(refOf(values[2]), ["SPHERICAL_SURFACE"])) continue;
    const borders = refsOf(values[1]).map((border) => {
      const [, loop, isAlong] = valuesOf(border, BOUNDS) ?? [];
      const steps = stepsOf(refOf(loop));
      const rims = steps.filter(({ edge }) => steps.filter((other) => other.edge === edge).length === 1);
      return { sense: isTrue(isAlong) ? ".T." : ".F.", steps, rims };
    });
    const rims = borders.flatMap((border) => border.rims);
    const seams = borders.flatMap((border) => border.steps.filter((step) => !border.rims.includes(step)));
    const poles = new Set(
      seams.map(({ start }) => start).filter((corner) => rims.every(({ start }) => start !== corner)),
    );
    const [pole] = poles;
    // Without an opening between its poles, the seam is in one piece.
    if (poles.size !== 2 || rims.length === 0 || seams.length < 4) continue;
    const rings = borders.flatMap(({ rims: own, sense }) =>
      ringsOf(own).map((ring) => {
        const loop = writer.add(`EDGE_LOOP('',(${ring.map((step) => `#${step.id}`).join()}))`);
        return writer.add(`FACE_BOUND('',#${loop},${sense})`);
      }),
    );
    const place = writer.add(`VERTEX_LOOP('',#${pole})`);
    bounds.set(id, [writer.add(`FACE_BOUND('',#${place},.T.)`), ...rings]);
  }
  if (bounds.size === 0) return text;
  const open = text.slice(0, endOfRecords).replaceAll(FACE_BOUNDS, (statement, id: string, between: string) => {
    const own = bounds.get(Number(id));
    return own ? `#${id}${between}(${own.map((bound) => `#${bound}`).join()})` : statement;
  });
  return open + writer.text + text.slice(endOfRecords);
}

/** The steps in closed loops. */
function ringsOf(steps: readonly Step[]): readonly (readonly Step[])[] {
  const left = new Set(steps);
  const rings: Step[][] = [];
  for (const first of left) {
    const ring: Step[] = [];
    for (let step: Step | undefined = first; step;) {
      left.delete(step);
      ring.push(step);
      const corner: number | undefined = step.end;
      step = corner === first.start ? undefined : [...left].find(({ start }) => start === corner);
    }
    rings.push(ring);
  }
  return rings;
}
