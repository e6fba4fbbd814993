import { cross2, dist2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { rememberLast } from "#foundation/basics/values/remember-last.ts";
import { ORIGIN_POINT_ID } from "#foundation/model/sketch/sketch.ts";

import type { ValueOf } from "../../../problem/equations.ts";
import { isStraight, type Drawing, type Shape } from "../../drawing.ts";
import {
  alongTerms,
  evenSides,
  SIDES,
  sidesOf,
  spotTerms,
  WAYS,
  widthOf,
  type Axis,
  type Figure,
  type Layout,
  type Spot,
} from "../../layout.ts";
import { joinTerms, leastTrait, lineDistance, MOST_TERMS, placeTrait, SHORT, type Trait } from "../../trait.ts";
import { PLACES, ROOM, SHARES } from "../../weights.ts";
import { beginnings } from "../outlines/places.ts";
import { levelsOf } from "../sides/alike.ts";
import { nearestWall, type Sight } from "../walls/nearest-wall.ts";

import { evenRoomTraits } from "./even-room.ts";
import { likeTraits, openingsOf } from "./like-windows.ts";
import { neighbourTraits } from "./neighbours.ts";

/** The share of a distance that is left in a frame. */
const HALF = 0.5;
/** What a size sends elsewhere keeps as much room as it had, up to so many times its width: arms go along with holes. */
const MOST_ROOM = 1.5;

/** A share of the size of the sketch: no side holds tighter what is nearer to it than that. */
const CLOSE_BY = 0.02;

/** The share of its width up to which what is between a hole and a side is a thin wall. */
const THIN = 0.25;

/** A share of two steps: by hand they are hardly ever quite even. */
const SAME_STEP = 0.03;

/** Radians, or nearly so, as by hand. */
const HALF_TURN = 3;
/** With more of them it takes too long. */
const MOST_WALLS = 1000;

interface Surroundings {
  readonly traits: readonly Trait[];
  /** Shapes that lie in others or stand on them, and go along with these. */
  readonly enclosed: ReadonlySet<Shape>;
}

/**
 * How far it is from each shape to what stands around it. What lies in a frame stays in there: midway between others, near
 * the side that it was drawn at, or away from all of them where it was; and level with its neighbours. Those in `placed`
 * have their place already.
 */
export function surroundingTraits(
  drawing: Drawing,
  layout: Layout,
  placed: ReadonlySet<Shape>,
  inBands: ReadonlySet<Shape>,
): Surroundings {
  const { sketch, geometry, at, moves, hanging, size, near } = drawing;
  const { figures, frameOf, baseOf, framing, areEntangled, straight, round, isHole, rows } = layout;
  if (straight.length + round.length > MOST_WALLS) return { traits: [], enclosed: new Set() };
  const known = new Set(figures.map(({ shape }) => shape));
  const isHanging = (shape: Shape): boolean => [...(hanging.get(shape) ?? [])].some((head) => known.has(head));
  const free = figures.filter(({ shape }) => !isHanging(shape) && !placed.has(shape) && !inBands.has(shape));
  const inDiscs = figures.filter(({ shape }) => placed.has(shape));
  /** The outlines on which they stand, or in which they lie. */
  const bases = new Map(
    free.flatMap((figure) => {
      const base = baseOf(figure);
      return base ? [[figure, base] as const] : [];
    }),
  );
  const frames = new Map([...bases].filter(([figure, base]) => frameOf(figure) === base));
  /** Those that touch or cross their base, as wheels do that stick out below a car. */
  const standing = new Map([...bases].filter(([figure]) => !frames.has(figure)));
  const isOpening = openingsOf(drawing, layout);
  const circles = new Set(round.flatMap(({ shape, isCircle }) => (isCircle ? [shape] : [])));
  // Slots and rows are holes, too: they keep their size rather than their distance from edges.
  const bores = new Set([...rows.keys(), ...round.flatMap(({ shape, sweep }) => (sweep > HALF_TURN ? [shape] : []))]);
  const slants = new Set(
    straight.flatMap((side) => (isStraight(side, at) ? [] : [side.a, side.b].map(drawing.placeOf))),
  );
  const roomIn = rememberLast(roomAbout);
  const inRows = [new Map([...frames, ...holesAtEnds()]), standing];
  const atOrigin = sketch.constraints.flatMap(({ kind, refs }) =>
    kind === "coincident" && refs.includes(ORIGIN_POINT_ID) ? refs : [],
  );
  const begun = beginnings(drawing);
  return {
    traits: [
      ...free.flatMap(keepDistances),
      // Holes in a disc have their place there, unless something else comes in their way.
      ...inDiscs.flatMap(keepDistances).filter(({ kind }) => kind === "least length"),
      ...[...bases].flatMap(keepInFrame),
      ...[...frames].flatMap(keepInside),
      ...[...bases].flatMap(keepCentred),
      ...WAYS.flatMap(([axis]) => rowsIn(frames, axis, near).flatMap((row) => keepRow(row, axis))),
      ...inRows.flatMap((framed) =>
        WAYS.flatMap(([axis]) => [
          ...rowsIn(framed, axis, near).flatMap((row) => keepSteps(row, axis === 0 ? 1 : 0)),
          ...likesIn(framed, axis, near).flatMap((likes) => keepSteps(likes, axis)),
        ]),
      ),
      ...WAYS.flatMap(([axis]) =>
        rowsIn(bases, axis, near).flatMap((row) => evenRoomTraits(drawing, row, baseOf, axis === 0 ? 1 : 0)),
      ),
      ...likeTraits(drawing, bases),
      ...[...groupBy(free, frameOf)].flatMap(([frame, inside]) =>
        frame ? neighbourTraits(drawing, inside, areParted, isOpening) : [],
      ),
    ],
    enclosed: new Set([...bases.keys()].map(({ shape }) => shape)),
  };

  function keepDistances(figure: Figure): readonly Trait[] {
    const { shape } = figure;
    if (goesFar(shape)) return [];
    const frame = placed.has(shape) ? frameOf(figure) : bases.get(figure);
    const sights = sightsFrom(figure, frame);
    const ownFirmness = framing.includes(figure) ? SHARES.frame : areAsked(shape, shape) ? SHARES.sent : 1;
    const [right, left, up, down] = sights.map(([nearest]) => nearest);
    // Another corner may come to lie under a wall that is further away, as beside the round end of a slot.
    const distances = sights.flatMap((met, side) =>
      met.flatMap((sight, i) => {
        const isThin = !bores.has(shape) && sight.distance < THIN * widthOf(figure, side < 2 ? 0 : 1);
        const traits =
          i > 0 && sight.distance < (met[0]?.distance ?? 0) + near
            ? []
            : keepDistance(figure, sight, frame, (isThin ? SHARES.thinWall : 1) * ownFirmness);
        return i > 0 ? traits.filter(({ kind }) => kind === "least length") : traits;
      }),
    );
    return frame
      ? [...distances, ...keepMidway(shape, frame, left, right), ...keepMidway(shape, frame, down, up)]
      : distances;
  }

  /** To each side from its outermost places there, the nearest wall first. */
  function sightsFrom(figure: Figure, frame: Figure | undefined): readonly (readonly Sight[])[] {
    const { shape, spots } = figure;
    const tangled = new Set(figures.filter((other) => other !== frame && areEntangled(figure, other)));
    // With what lies in them.
    const hidden = new Set(
      figures.flatMap((other) => {
        const around = frameOf(other);
        return tangled.has(other) || (around && tangled.has(around)) ? [other.shape] : [];
      }),
    );
    const isHidden = (wall: Shape): boolean => wall === shape || hidden.has(wall) || (!frame && circles.has(wall));
    return SIDES.map((ahead) => {
      const farthest = Math.max(...spots.map(({ place }) => dot2(place, ahead)));
      const outermost = spots.filter(({ place }) => dot2(place, ahead) > farthest - near);
      const met = outermost.flatMap(
        (spot) => nearestWall(layout, at, spot, ahead, isHidden, spot.isCircle === true || frame !== undefined) ?? [],
      );
      return met.toSorted((one, other) => one.distance - other.distance);
    });
  }

  /** On its narrowest side, but no more than so many times its own width. */
  function roomAbout(figure: Figure, frame: Figure): number {
    const toFrame = sightsFrom(figure, frame).flatMap((met) => met.filter(({ wall }) => wall === frame.shape));
    return Math.min(MOST_ROOM * widthOf(figure, 0), ...toFrame.map(({ distance }) => distance));
  }

  /** Shares of a distance that are to be left in a frame, and their prices. */
  function enoughRoom(
    figure: Figure,
    frame: Figure,
    distance: number,
  ): readonly (readonly [share: number, price: number])[] {
    const room = areAsked(figure.shape, figure.shape) ? roomIn(figure, frame) : undefined;
    const share = room && Math.min(room / distance, 1);
    // What stands on a side or has its place elsewhere only keeps off.
    const least = frames.has(figure) ? HALF : SHORT;
    return [
      [SHORT, ROOM.aroundHole],
      [least, ROOM.halfAroundHole],
      ...(share === undefined ? [] : [[share, ROOM.halfAroundHole / share] as const]),
    ];
  }

  function keepDistance(figure: Figure, sight: Sight, frame: Figure | undefined, firmness: number): readonly Trait[] {
    const { wall, distance, terms, sizes } = sight;
    if (areParted(figure.shape, wall)) return [];
    const weight = !frame ? PLACES.toOutline : wall === frame.shape ? PLACES.toFrame : PLACES.pastNeighbour;
    const gap = placeTrait(
      "gap",
      frame ? weight * firmness : weight,
      terms,
      wall === frame?.shape ? Math.max(distance, size * CLOSE_BY) : distance,
      at,
    );

    const atLeast = ([share, price]: readonly [share: number, price: number]): Trait =>
      leastTrait("gap", weight * price, share, distance, terms, sizes, at);
    const isKept = !placed.has(wall) && (!frame || wall === frame.shape);
    return [
      ...(isKept && !standing.has(figure) ? [frame ? gap : easing(gap)] : []),
      ...(frame ? enoughRoom(figure, frame, distance).map(atLeast) : [atLeast([SHORT, ROOM.aroundHole])]),
    ];
  }

  /** Those in the round ends of arms: they belong to these, but also to the row that leads there. */
  function holesAtEnds(): readonly (readonly [Figure, Figure])[] {
    const byShape = new Map(framing.map((frame) => [frame.shape, frame]));
    return round.flatMap((wall) => {
      const { shape, center, radius, isCircle } = wall;
      const frame = byShape.get(shape);
      if (!frame || !isCircle || !isHole(wall)) return [];
      const [x, y] = geometry.position(center);
      const reach = at(radius);
      const spots = SIDES.map((out): Spot => {
        const place: Vec2 = [x + reach * out[0], y + reach * out[1]];
        return { point: center, radius, isCircle, out, place };
      });
      return [[{ shape, spots, box: [x - reach, y - reach, x + reach, y + reach], curves: [] }, frame]];
    });
  }

  function goesFar(shape: Shape): boolean {
    return moves.some(({ isFar, shapes }) => isFar && shapes.has(shape));
  }

  /** To come nearer or go further apart. */
  function areAsked(one: Shape, other: Shape): boolean {
    return moves.some(({ shapes }) => shapes.has(one) && shapes.has(other));
  }

  function areParted(one: Shape, other: Shape): boolean {
    return goesFar(one) || goesFar(other);
  }

  function keepMidway(shape: Shape, frame: Figure, one: Sight | undefined, other: Sight | undefined): readonly Trait[] {
    if (!one?.isEven || !other?.isEven || Math.abs(one.distance - other.distance) > near) return [];
    if (one.wall !== frame.shape || other.wall !== frame.shape || areAsked(shape, frame.shape)) return [];
    const terms = joinTerms([...one.terms, ...other.terms.map(([unknown, factor]) => [unknown, -factor] as const)]);
    return terms.length > MOST_TERMS ? [] : [placeTrait("symmetry", PLACES.symmetry, terms, one.distance, at)];
  }

  /**
   * As far as it was from where the frame was begun, or from the middle of one that is even about an axis; where it was if
   * the frame is tied to the origin. Two that mirror each other have their place by that. What
   * stands on a side goes along with the nearest corner.
   */
  function keepInFrame([figure, frame]: readonly [Figure, Figure]): readonly Trait[] {
    const first = geometry.point(begun.get(figure.shape));
    if (!first || areAsked(figure.shape, frame.shape) || goesFar(figure.shape)) return [];
    const place = geometry.position(first);
    const [corner] = standing.has(figure)
      ? frame.spots.toSorted((one, other) => dist2(one.place, place) - dist2(other.place, place))
      : [];
    const isTied = atOrigin.some((id) => frame.shape.has(id));
    return WAYS.flatMap(([axis, along]) => {
      const sides = corner ? [corner] : evenSides(frame, axis);
      if (sides.length === 0 && (partnerOf([figure, frame], axis) ?? figure) !== figure) return [];
      const anchors = sides.length > 0 || isTied ? sides : frame.spots.slice(0, 1);
      const anchor = anchors.flatMap((spot) => spotTerms(spot, along, -1 / anchors.length));
      return placeTrait("point", PLACES.symmetry, [...alongTerms(first, along), ...anchor], widthOf(frame, axis), at);
    });
  }

  /** On this side of the slanting sides about it, and of those where these end; others are met straight on. */
  function keepInside([figure, frame]: readonly [Figure, Figure]): readonly Trait[] {
    return straight.flatMap((side) => {
      if (side.shape !== frame.shape || ![side.a, side.b].some((end) => slants.has(drawing.placeOf(end)))) return [];
      const [from, to] = [geometry.position(side.a), geometry.position(side.b)];
      const across = normalize2(sub2(to, from));
      const beside = ({ place }: Spot): number => cross2(across, sub2(place, from));
      const sides = frame.spots.map(beside);
      const inner = Math.max(...sides) < near ? -1 : Math.min(...sides) > -near ? 1 : 0;
      if (inner === 0) return [];
      const depth = (spot: Spot): number =>
        spot.radius === undefined
          ? inner * beside(spot)
          : inner * cross2(across, sub2(geometry.position(spot.point), from)) - at(spot.radius);
      const [nearest] = figure.spots.toSorted((one, other) => depth(one) - depth(other));
      if (!nearest || depth(nearest) < near) return [];
      const { unknowns, measure } = lineDistance([nearest.point], side, at);
      const drawn = depth(nearest);
      const rim = (valueOf: ValueOf): number => (nearest.radius === undefined ? 0 : valueOf(nearest.radius));
      const atLeast = ([share, price]: readonly [share: number, price: number]): Trait => ({
        kind: "least length",
        about: "gap",
        weight: PLACES.toFrame * price,
        unknowns,
        measure(valueOf, slopes) {
          const distance = measure(valueOf, slopes) - rim(valueOf);
          for (let i = 0; i < unknowns.length; i++) slopes[i] = -(slopes[i] ?? 0) / drawn;
          return share - distance / drawn;
        },
      });
      const shares = enoughRoom(figure, frame, drawn);
      return (isStraight(side, at) ? shares.slice(0, 1) : shares).map(atLeast);
    });
  }

  /** What is level with each other stays so. */
  function keepRow(row: readonly Figure[], axis: Axis): readonly Trait[] {
    return row
      .slice(1)
      .flatMap((figure, i) => keepBalance([row[i] ?? figure, figure], [-1, 1], axis, PLACES.levelHoles));
  }

  /** What lies in the middle of a frame, or mirrors another about it, goes on doing so. */
  function keepCentred([figure, frame]: readonly [Figure, Figure]): readonly Trait[] {
    return WAYS.flatMap(([axis]) => {
      const partner = partnerOf([figure, frame], axis);
      return partner ? keepBalance([figure, frame, partner], [1, -2, 1], axis, PLACES.symmetry) : [];
    });
  }

  function partnerOf([figure, frame]: readonly [Figure, Figure], axis: Axis): Figure | undefined {
    const mirrored = 2 * middleOf(frame, axis) - middleOf(figure, axis);
    const all = isEven(frame, axis, near)
      ? [figure, ...[...bases.keys()].filter((each) => bases.get(each) === frame)]
      : [];
    return all.find((other) => Math.abs(middleOf(other, axis) - mirrored) < near);
  }

  /** What stands on even steps along an axis goes on doing so. */
  function keepSteps(spaced: readonly Figure[], axis: Axis): readonly Trait[] {
    const steps = levelsOf(spaced, (figure) => middleOf(figure, axis), near).flatMap((level) => level.slice(0, 1));
    return steps.flatMap((figure, i) => {
      const [former, next] = [steps[i - 1], steps[i + 1]];
      if (!former || !next) return [];
      const both = middleOf(next, axis) - middleOf(former, axis);
      return keepBalance([former, figure, next], [1, -2, 1], axis, (PLACES.evenSteps * size) / both, SAME_STEP * both);
    });
  }

  /** The middles of figures, each times its factor, go on adding up to nothing if they do. */
  function keepBalance(
    balanced: readonly Figure[],
    factors: readonly number[],
    axis: Axis,
    weight: number,
    most = near,
  ): readonly Trait[] {
    const sum = balanced.reduce((total, figure, i) => total + middleOf(figure, axis) * (factors[i] ?? 0), 0);
    if (Math.abs(sum) > most || balanced.some(({ shape }) => goesFar(shape))) return [];
    const along = axis === 0 ? ([1, 0] as const) : ([0, 1] as const);
    const terms = joinTerms(
      balanced.flatMap((figure, i) =>
        sidesOf(figure, axis).flatMap((spot) => alongTerms(spot.point, along, (factors[i] ?? 0) / 2)),
      ),
    );
    return terms.length > MOST_TERMS ? [] : [placeTrait("alignment", weight, terms, size, at)];
  }
}

/** Costs less and less the more it grows. */
function easing(trait: Trait): Trait {
  const measure: Trait["measure"] = (valueOf, slopes) => {
    const growth = trait.measure(valueOf, slopes);
    if (growth <= 0) return growth;
    trait.unknowns.forEach((_, i) => (slopes[i] = (slopes[i] ?? 0) / (1 + growth)));
    return Math.log(1 + growth);
  };
  return Object.assign({}, trait, { measure });
}

/** Whether most of its outermost corners on both sides along an axis lie opposite each other. */
function isEven({ spots, box }: Figure, axis: Axis, near: number): boolean {
  const levelOf = ({ place }: Spot): number => place[axis === 0 ? 1 : 0];
  const [low = [], high = []] = [box[axis], box[axis === 0 ? 2 : 3]].map((end) => {
    const outermost = spots.filter(({ place }) => Math.abs(place[axis] - end) < near);
    return levelsOf(outermost, levelOf, near).flatMap((level) => level.slice(0, 1).map(levelOf));
  });
  const even = low.filter((level) => high.some((other) => Math.abs(other - level) < near));
  return 2 * even.length > Math.max(low.length, high.length);
}

const middleOf = ({ box }: Figure, axis: Axis): number => (box[axis] + (axis === 0 ? box[2] : box[3])) / 2;

type Framed = ReadonlyMap<Figure, Figure>;
type Groups = readonly (readonly Figure[])[];

const inFrames = (framed: Framed): Groups => [...groupBy(framed.keys(), (figure) => framed.get(figure)).values()];

/** Those in one frame whose middles are level along an axis. */
const rowsIn = (framed: Framed, axis: Axis, near: number): Groups =>
  inFrames(framed).flatMap((figures) => levelsOf(figures, (figure) => middleOf(figure, axis), near));

/** Those in one frame that are as wide as each other along an axis. */
const likesIn = (framed: Framed, axis: Axis, near: number): Groups =>
  inFrames(framed).flatMap((figures) => levelsOf(figures, (figure) => widthOf(figure, axis), near));
