import { scanStepFile } from "#foundation/formats/step/scan-step-file.ts";
import { isTrue, recordsOfType, refOf, refsOf, valuesIn } from "#foundation/formats/step/step-record.ts";

const BORDERS = ["FACE_BOUND", "FACE_OUTER_BOUND"];
const WANTED = new Set(["ADVANCED_FACE", "SPHERICAL_SURFACE", "EDGE_LOOP", "ORIENTED_EDGE", "EDGE_CURVE", ...BORDERS]);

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
  const { records, highestId, end: endOfRecords } = scanStepFile(text, WANTED);
  const valuesOf = valuesIn(records);
  const stepsOf = (loop: number | undefined): readonly Step[] =>
    refsOf(valuesOf(loop, ["EDGE_LOOP"])?.[1]).map((id) => {
      const [, , , edge, isForward] = valuesOf(id, ["ORIENTED_EDGE"]) ?? [];
      const [, first, last] = (valuesOf(refOf(edge), ["EDGE_CURVE"]) ?? []).map(refOf);
      const [start, end] = isTrue(isForward) ? [first, last] : [last, first];
      return { id, edge: refOf(edge), start, end };
    });
  const added: string[] = [];
  const add = (record: string): string => {
    const id = `#${highestId + added.length + 1}`;
    added.push(`${id} = ${record};\n`);
    return id;
  };
  const bounds = new Map<number, string>();
  for (const { id, values } of recordsOfType(records.values(), ["ADVANCED_FACE"])) {
    if (!valuesOf(refOf(values[2]), ["SPHERICAL_SURFACE"])) continue;
    const borders = refsOf(values[1]).map((border) => {
      const [, loop, isAlong] = valuesOf(border, BORDERS) ?? [];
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
    const rings = borders.flatMap((border) => ringsOf(border.rims).map((ring) => ({ ring, sense: border.sense })));
    const loops = rings.map(({ ring, sense }) => {
      const loop = add(`EDGE_LOOP('',(${ring.map((step) => `#${step.id}`).join(",")}))`);
      return add(`FACE_BOUND('',${loop},${sense})`);
    });
    bounds.set(id, [add(`FACE_BOUND('',${add(`VERTEX_LOOP('',#${pole})`)},.T.)`), ...loops].join(","));
  }
  if (bounds.size === 0) return text;
  const whole = `${text.slice(0, endOfRecords)}${added.join("")}${text.slice(endOfRecords)}`;
  return whole.replaceAll(/(?<=^#(\d+) = ADVANCED_FACE\([^(]*\()[^)]*/gmu, (own, id) => bounds.get(Number(id)) ?? own);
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
