import { toRadians } from "#foundation/basics/math/angles.ts";
import { directionAt } from "#foundation/basics/math/direction.ts";
import { cross2, scale2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { BezierSegment } from "#foundation/geometry/curves/bezier.ts";

/** One step of a glyph's outline: (x, y) is where it ends, the others are its control points. */
export type OutlineCommand =
  | { readonly type: "M" | "L"; readonly x: number; readonly y: number }
  | { readonly type: "Q"; readonly x1: number; readonly y1: number; readonly x: number; readonly y: number }
  | {
      readonly type: "C";
      readonly x1: number;
      readonly y1: number;
      readonly x2: number;
      readonly y2: number;
      readonly x: number;
      readonly y: number;
    }
  | { readonly type: "Z" };

/** A closed contour: every segment begins where the one before ends, the first where the last ends. */
export type OutlineLoop = readonly BezierSegment[];

export const outlinePathText = (commands: readonly OutlineCommand[]): string =>
  commands.map((command) => command.type + numbersOf(command).map(roundedText).join(" ")).join("");

function numbersOf(command: OutlineCommand): readonly number[] {
  switch (command.type) {
    case "M":
    case "L":
      return [command.x, command.y];
    case "Q":
      return [command.x1, command.y1, command.x, command.y];
    case "C":
      return [command.x1, command.y1, command.x2, command.y2, command.x, command.y];
    case "Z":
      break;
  }
  return [];
}

/** Four decimals of the cap height are far finer than any print. */
const roundedText = (value: number): string => String(Math.round(value * 10_000) / 10_000);

/** Writes closed contours as they are read. */
export const outlineText = (loops: readonly OutlineLoop[]): string =>
  outlinePathText(
    loops.flatMap((loop): OutlineCommand[] => {
      const [x, y] = loop[0]?.[0] ?? [0, 0];
      return [{ type: "M", x, y }, ...loop.map(segmentCommand), { type: "Z" }];
    }),
  );

function segmentCommand([, ...points]: BezierSegment): OutlineCommand {
  const [[x1, y1] = [0, 0], [x2, y2] = [0, 0]] = points;
  const [x, y] = points.at(-1) ?? [0, 0];
  if (points.length === 1) return { type: "L", x, y };
  return points.length === 2 ? { type: "Q", x1, y1, x, y } : { type: "C", x1, y1, x2, y2, x, y };
}

const TOKENS = /[MLQCZ]|-?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?/gi;

/** The same letters, running from their anchor to the left. */
export function mirroredOutline(text: string): string {
  let isX = false;
  return text.replaceAll(TOKENS, (token) => {
    if (/^[a-z]/i.test(token)) return token;
    isX = !isX;
    return isX ? String(-Number(token)) : token;
  });
}

/** How many numbers a command takes; a closed contour takes none until the next command. */
const NUMBER_COUNTS: ReadonlyMap<string, number> = new Map([
  ["M", 2],
  ["L", 2],
  ["Q", 4],
  ["C", 6],
]);

/** Reads path text; all coordinates are absolute, whatever the case of the letters. */
export function parseOutlinePath(text: string): readonly OutlineLoop[] {
  const loops: BezierSegment[][] = [];
  let loop: BezierSegment[] = [];
  let current: Vec2 | undefined;
  let command = "";
  let numbers: number[] = [];

  const closeLoop = () => {
    const start = loop[0]?.[0];
    if (!start) return;
    if (current && !samePoint(current, start)) loop.push([current, start]);
    loops.push(loop);
    loop = [];
    current = start;
  };

  for (const token of text.match(TOKENS) ?? []) {
    if (/^[a-z]/i.test(token)) {
      command = token.toUpperCase();
      numbers = [];
      if (command === "Z") closeLoop();
      continue;
    }
    numbers.push(Number(token));
    if (numbers.length !== NUMBER_COUNTS.get(command)) continue;

    const points = pairs(numbers);
    const end = points.at(-1);
    numbers = [];
    if (command === "M") {
      closeLoop();
      command = "L";
    } else if (current && end && !(command === "L" && samePoint(current, end))) {
      loop.push([current, ...points]);
    }
    current = end;
  }
  closeLoop();
  return loops.filter((closed) => !isDegenerateLoop(closed));
}

function pairs(numbers: readonly number[]): readonly Vec2[] {
  const points: Vec2[] = [];
  for (let i = 0; i + 1 < numbers.length; i += 2) points.push([numbers[i] ?? 0, numbers[i + 1] ?? 0]);
  return points;
}

const samePoint = (a: Vec2, b: Vec2): boolean => a[0] === b[0] && a[1] === b[1];

/**
 * True for a loop whose control polygon encloses no area, or none that can be measured: an infinite coordinate would
 * spoil the tolerance of the whole sketch.
 */
export function isDegenerateLoop(loop: OutlineLoop): boolean {
  let twiceArea = 0;
  for (const segment of loop) {
    let previous: Vec2 | undefined;
    for (const point of segment) {
      if (previous) twiceArea += cross2(previous, point);
      previous = point;
    }
  }
  return !Number.isFinite(twiceArea) || Math.abs(twiceArea) < 1e-9;
}

/** Brings loops in units of the cap height into the sketch; `angle` is in degrees. */
export function placeOutline(
  loops: readonly OutlineLoop[],
  anchor: Vec2,
  height: number,
  angle: number,
): readonly OutlineLoop[] {
  const [cos, sin] = scale2(directionAt(toRadians(angle)), height);
  const place = ([x, y]: Vec2): Vec2 => [anchor[0] + x * cos - y * sin, anchor[1] + x * sin + y * cos];
  return loops.map((loop) => loop.map((segment) => segment.map(place)));
}
