import { ORIGIN_POINT_ID, type SketchEntity } from "#foundation/model/sketch/sketch.ts";

import type { SolverPoint, Unknown } from "../problem/unknowns.ts";

import { arcJoints, type ArcJoints } from "./arc-joints.ts";
import type { Drawing, Shape } from "./drawing.ts";
import { evenWallTraits } from "./even-walls.ts";
import { evenTraits, formTraits, mirrorTraits, twinTraits } from "./forms.ts";
import { gapTraits } from "./gaps.ts";
import { headsOf, reachTraits, seatTraits, type Heads } from "./heads.ts";
import { holesOf, rimTrait } from "./holes.ts";
import { layoutOf } from "./layout.ts";
import { leaningWalls } from "./leaning-walls.ts";
import { bendTraits, isHalf, isMoreThanHalf, openingTraits } from "./opening.ts";
import { roundWallTraits } from "./round-walls.ts";
import { surroundingTraits } from "./surroundings.ts";
import { lengthTraits, placeTrait, stretchTraits, turnTraits, type Trait } from "./trait.ts";

// What a change costs: of a direction by one radian, of a length to its e-fold, of a place by the size of the sketch.
const LEVEL_TURN = 20;
const TURN = 4;
const SPOKE_TURN = 2;
const LENGTH = 1;
const RADIUS = 5;
const OPENING = 0.6;
const SPLINE = 0.5;
/** Where a shape was begun, or its middle. */
const FIRST_PLACE = 1;
const CENTRE = 1;
const PLACE = 0.02;
/** Among equals the one that was drawn first stays. */
const EARLIER = 0.2;

/** How much more it costs in a shape in which others lie: it doesn't bend for them. */
const OF_FRAME = 4;

/** Of all corners of a shape that is pulled at. */
const PULLED_PLACE = 2;

// Shares of that.
/** Lengths of a shape that is pulled at. */
const STRETCHING = 0.03;
/** Directions, levels, thicknesses and openings that end at a pulled corner. */
const AT_PULLED = 0.1;
/** What else it has in common with others, such as being their mirror image. */
const FORM_AT_PULLED = 0.2;
const HELPER = 0.3;
/** Of the turn of a wall, for each of its two sides. */
const WALL_SIDE = 0.5;
/** Of lines that touch two round things, which go where these are. */
const BELT = 0.005;
/** Of what a head leaves of a handle: long ones stay where they end, and short ones go along with the rim. */
const HANDLE = 0.45;
/** Of lines across a head, or from one side of a ring to the other. */
const LIP = 0.002;

/**
 * All of a drawing that would rather stay as it is. While points of it are pulled, the gaps between its shapes may change;
 * the shapes of these points stretch rather than move.
 */
export function drawingTraits(
  drawing: Drawing,
  pulled: ReadonlySet<string>,
  going: ReadonlySet<Unknown>,
): readonly Trait[] {
  const { sketch, geometry, at } = drawing;
  const heads = headsOf(drawing);
  const joints = arcJoints(drawing, heads);
  // What is measured between two points moves along the way between them.
  const measured = sketch.dimensions.flatMap(({ kind, refs: [a, b] }) => {
    const way = kind === "distance" ? geometry.lineBetween(a, b) : undefined;
    return way ? turnTraits(TURN, way, at) : [];
  });
  const layout = layoutOf(drawing);
  const holes = holesOf(drawing);
  const inDiscs = new Set(holes.map(({ shape }) => shape));
  const around = pulled.size > 0 ? undefined : surroundingTraits(drawing, layout, inDiscs);
  const enclosed = new Set([...inDiscs, ...(around?.enclosed ?? [])]);
  const sided = { ...drawing, lines: [...drawing.lines, ...joints.chords.values()] };
  const walls = leaningWalls(drawing);
  const wallSides = new Set(walls.flatMap(({ sides }) => sides.map(({ id }) => id)));
  const own = [
    ...lineTraits(sided, heads, joints, wallSides),
    ...measured,
    ...sketch.entities.flatMap((entity) => curveTraits(drawing, entity, heads, joints)),
    ...gapTraits(drawing, heads),
    ...formTraits(sided, heads),
    ...evenTraits(drawing, layout),
    ...evenWallTraits(drawing, layout),
    ...walls.flatMap(({ traits }) => traits),
    ...roundWallTraits(drawing, layout),
    ...mirrorTraits(drawing, layout),
    ...twinTraits(sided),
    ...seatTraits(drawing, heads),
    ...placeTraits(drawing, heads, enclosed),
  ];
  const framing = new Set(layout.framing.flatMap(({ shape }) => [...shape]));
  const ofFrames = new Set([
    ...drawing.points.flatMap(({ id, point }) => (framing.has(id) ? [point.x, point.y] : [])),
    ...layout.framing.flatMap(({ spots }) => spots.flatMap(({ radius }) => radius ?? [])),
  ]);
  const pulledShapes = new Set([...pulled].map(drawing.shapeOf));
  const ofPulled = new Set(
    drawing.points.flatMap(({ point, shape }) => (pulledShapes.has(shape) ? [point.x, point.y] : [])),
  );
  const atPulled = new Set(drawing.points.flatMap(({ id, point }) => (pulled.has(id) ? [point.x, point.y] : [])));
  /** Of a level or upright line, from where to where it runs. */
  const spanOf = ([ax = 0, ay = 0, bx = 0, by = 0]: readonly Unknown[]): string => {
    const along = Math.abs(at(ax) - at(bx)) > Math.abs(at(ay) - at(by)) ? [ax, bx] : [ay, by];
    return along
      .map((unknown) => at(unknown).toFixed(4))
      .toSorted()
      .join(" ");
  };
  const pulledSpans = new Set(
    drawing.lines.flatMap(({ a, b }) =>
      [a.x, b.x].some((x) => atPulled.has(x)) ? [spanOf([a.x, a.y, b.x, b.y])] : [],
    ),
  );
  const shareOfPulled = ({ about, kind, unknowns }: Trait): number => {
    const isOwn = unknowns.every((unknown) => ofPulled.has(unknown));
    const isAtPulled = unknowns.some((unknown) => atPulled.has(unknown));
    if (
      isOwn &&
      kind === "least length" &&
      (about === "extent" || (about === "line" && pulledSpans.has(spanOf(unknowns))))
    )
      return 0;
    if (isOwn && kind === "length" && (about === "extent" || (about === "line" && isAtPulled))) return STRETCHING;
    const isAtGoing = unknowns.some((unknown) => going.has(unknown));
    if (isAtGoing && (kind === "turn" || about === "alignment")) return AT_PULLED;
    if (about === "point" || !isAtPulled) return 1;
    return kind === "turn" || about === "gap" ? AT_PULLED : FORM_AT_PULLED;
  };
  const shareOf = (trait: Trait): number => {
    if (pulled.size > 0) return shareOfPulled(trait);
    return trait.unknowns.every((unknown) => ofFrames.has(unknown)) ? OF_FRAME : 1;
  };
  return [
    ...own.map((trait) => {
      const share = shareOf(trait);
      return share === 1 ? trait : Object.assign({}, trait, { weight: trait.weight * share });
    }),
    ...(around?.traits ?? []),
    ...holes.map((hole) => rimTrait(drawing, hole)),
    ...[...ofPulled].map((unknown) => placeTrait("point", PULLED_PLACE, [[unknown, 1]], drawing.size, at)),
  ];
}

function lineTraits(
  drawing: Drawing,
  heads: Heads,
  joints: ArcJoints,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  const { sketch, geometry, at, lines } = drawing;
  const touching = sketch.constraints.flatMap(({ kind, refs }) => {
    const curves = refs.map((id) => geometry.entities.get(id));
    return kind === "tangent" && curves.some((curve) => curve?.kind === "circle" || curve?.kind === "ellipse")
      ? refs
      : [];
  });
  return lines.flatMap((line) => {
    const isBelt = touching.filter((id) => id === line.id).length > 1 || joints.isBelt(line);
    const share = isBelt ? BELT : line.isHelper ? HELPER : 1;
    const isHandle = heads.isHandle(line) && !joints.chords.has(line.id);
    const reach = isHandle ? reachTraits(LENGTH * share, line, drawing, heads) : [];
    return [
      turnTraits((line.isStraight ? LEVEL_TURN : TURN) * (wallSides.has(line.id) ? WALL_SIDE : 1) * share, line, at),
      stretchTraits(LENGTH * share * (isHandle ? (reach.length > 0 ? HANDLE : LIP) : 1), line, at, LENGTH * share),
      reach,
    ].flat();
  });
}

function curveTraits(
  { geometry, at }: Drawing,
  entity: SketchEntity,
  { rimAt }: Heads,
  { isHeld, isSmooth, chords }: ArcJoints,
): readonly Trait[] {
  const spoke = (turn: number, length: number, from: string, to: string | null | undefined): readonly Trait[] => {
    const line = geometry.lineBetween(from, to ?? undefined);
    if (!line) return [];
    return [...(turn > 0 ? turnTraits(turn, line, at) : []), ...(length > 0 ? stretchTraits(length, line, at) : [])];
  };
  switch (entity.kind) {
    case "circle": {
      const radius = geometry.circle(entity.id)?.radius;
      if (radius === undefined) return [];
      return lengthTraits("line", RADIUS, [radius], at(radius), (valueOf, slopes) => {
        slopes[0] = 1;
        return valueOf(radius);
      });
    }
    case "arc": {
      const { center, start, end } = entity;
      if (chords.has(entity.id) && !isMoreThanHalf(geometry, entity)) {
        const isFirm = isHalf(geometry, entity) || [start, end].some(isSmooth);
        const bend = isFirm ? openingTraits(OPENING, geometry, entity) : bendTraits(OPENING, geometry, entity, at);
        // Its ends stay where they are on their discs.
        const seats = [start, end].flatMap((id) => {
          const point = geometry.point(id);
          const rim = point && rimAt(point);
          return rim ? turnTraits(SPOKE_TURN, { a: rim.center, b: point }, at) : [];
        });
        return [...bend, ...seats];
      }
      return [
        ...spoke(isHeld(center, start) ? 0 : SPOKE_TURN, RADIUS, center, start),
        ...spoke(isHeld(center, end) ? 0 : SPOKE_TURN, 0, center, end),
      ];
    }
    case "ellipse":
    case "ellipticArc":
      return [...spoke(TURN, RADIUS, entity.center, entity.major), ...spoke(0, RADIUS, entity.center, entity.minor)];
    case "spline": {
      const { points, handles = [] } = entity;
      const ends = [points[0] ?? "", points.at(-1) ?? ""];
      return [
        ...points.slice(1).flatMap((id, i) => spoke(SPLINE, SPLINE, points[i] ?? id, id)),
        ...ends.flatMap((id, i) => spoke(SPLINE, SPLINE, id, handles[i])),
      ];
    }
    case "line":
    case "point":
    case "text":
      return [];
  }
}

/** Shapes stay where they were begun, or about their middles, as rings do; large ones rather than small ones. */
function placeTraits(drawing: Drawing, { seats }: Heads, enclosed: ReadonlySet<Shape>): readonly Trait[] {
  const { sketch, geometry, at, points, size, shapeOf, hanging } = drawing;
  const begun = new Map<Shape, string>();
  for (const { id, shape } of points) if (!hanging.has(shape) && !begun.has(shape)) begun.set(shape, id);
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc" || !isMoreThanHalf(geometry, entity)) continue;
    const { center, start, end } = entity;
    if ([start, end].includes(begun.get(shapeOf(center)) ?? "")) begun.set(shapeOf(center), center);
  }
  for (const { kind, refs } of sketch.constraints) {
    const [first = "", second = "", third] = refs;
    const middle = kind === "midpoint" ? first : kind === "symmetric" && geometry.point(third) ? third : undefined;
    if (middle === undefined || middle === ORIGIN_POINT_ID) continue;
    const line = kind === "midpoint" ? geometry.entities.get(second) : undefined;
    begun.set(shapeOf(line?.kind === "line" ? line.a : first), middle);
  }
  const centres = new Set<SolverPoint | undefined>(seats.map(({ head }) => head.center));
  const reaches = new Map<Shape, { x: number[]; y: number[] }>();
  const reach = (shape: Shape, { x, y }: SolverPoint, radius: number): void => {
    const known = reaches.get(shape) ?? { x: [], y: [] };
    known.x.push(at(x) - radius, at(x) + radius);
    known.y.push(at(y) - radius, at(y) + radius);
    reaches.set(shape, known);
  };
  for (const { point, shape } of points) reach(shape, point, 0);
  for (const entity of sketch.entities) {
    const center = entity.kind === "circle" ? geometry.point(entity.center) : undefined;
    if (entity.kind !== "circle" || !center) continue;
    centres.add(center);
    reach(shapeOf(entity.center), center, entity.radius);
  }
  const shareOf = (shape: Shape): number => {
    const { x, y } = reaches.get(shape) ?? { x: [0], y: [0] };
    return Math.hypot(Math.max(...x) - Math.min(...x), Math.max(...y) - Math.min(...y)) / size;
  };

  return points.flatMap(({ id, point, shape }, order) => {
    const isFirst = begun.get(shape) === id;
    const isPlaced = !enclosed.has(shape);
    const weight =
      isPlaced && isFirst ? FIRST_PLACE * (1 + shareOf(shape)) : isPlaced && centres.has(point) ? CENTRE : PLACE;
    return [point.x, point.y].map((unknown) =>
      placeTrait("point", weight * (1 + EARLIER / (order + 1)), [[unknown, 1]], size, at),
    );
  });
}
