/*
 * Turns the bodies of an assembly into the units that an exploded view moves as one, each with its
 * box, shape, name, folder path and joint axis. explodeSceneFor is the way in and keeps what it
 * built, so the costly work runs once for a context and base. A build first sorts the bodies by
 * the part that owns them, then walks the carriers to learn which bodies go along with which part,
 * and last measures each group where `base` puts it. Groups that cannot be measured are dropped
 * before the bounds of the whole scene are joined.
 */
import { vecLength, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { addToList } from "#foundation/basics/values/lists-by-key.ts";
import { rigidTransformOf, transformDirectionBy, type RigidTransform } from "#foundation/geometry/placement.ts";

import type { AssemblyScene } from "../../assembly/assembly-scene.ts";
import {
  componentKey,
  componentRefKey,
  componentRefLabel,
  parseComponentRefKey,
} from "../../assembly/component-ref.ts";
import type { ComponentRef } from "../../assembly/part-ref.ts";
import { sceneOfContext } from "../../assembly/pose-source.ts";
import type { BodyTransformContext, BodyTransforms } from "../../body-transforms/body-transforms.ts";
import { joinBounds } from "../../evaluation/join-bounds.ts";
import type { ResultBody } from "../../evaluation/result-body.ts";
import type { Bounds } from "../../evaluation/visible-bounds.ts";
import { bodyItemKey, folderItemKey } from "../../items/item-keys.ts";
import { bodyDisplayName, foldersAround } from "../../items/items-meta.ts";
import { placeBounds } from "../unit-bounds.ts";

import { classifyUnitShape, type UnitShape } from "./unit-shape.ts";

/** What moves as one in exploded views: a component, a placed copy, or a body that belongs to neither. */
export interface ExplodeUnit {
  /** That of its part, or "body:{id}". */
  readonly key: string;
  /** Null for a loose body. */
  readonly ref: ComponentRef | null;
  readonly name: string;
  /** At least one. */
  readonly ownBodyIds: readonly string[];
  /** Its own, then those of the components that it carries. */
  readonly bodyIds: readonly string[];
  /** The screws, nuts and washers on these, which go along unless they have a step of their own. */
  readonly riderIds: readonly string[];
  /** Around its own bodies. */
  readonly bounds: Bounds;
  /** The Items folders that hold it, from the outermost, then itself. */
  readonly path: readonly string[];
  /**
   * Null when none of its own meshes has a surface.
   */
  readonly shape: UnitShape | null;
  /** Of the joint that moves it. */
  readonly jointAxis: Vec3 | null;
  /**
   * Judged by the name alone. The layout lets such a unit leave along the axis of its shape when
   * no joint gives it one.
   */
  readonly fastener: boolean;
  readonly grounded: boolean;
}

/**
 * The layout is cached by the identity of this object, so a changed scene has to be a new one.
 */
export interface ExplodeScene {
  readonly units: readonly ExplodeUnit[];
  readonly bounds: Bounds | null;
}

/**
 * Whole words in either case: "Hex bolts" and "M6x20" match, "Pinion" does not. An underscore or a
 * digit right after the word also prevents the match, as in "screw_1".
 */
const FASTENER_NAME_PATTERN = /\b(?:(?:screw|bolt|nut|washer|pin|rivet|stud|dowel|clip|insert)s?|m\d+(?:[x×]\d+)?)\b/iu;

/**
 * One scene at rest and one posed scene, the latest, are held for a context.
 */
interface KnownScenes {
  rest?: ExplodeScene;
  posed?: { readonly base: BodyTransforms; readonly scene: ExplodeScene };
}

/**
 * Found by the identity of the context, so a context changed in place would still get its old
 * scene. An entry can go once nothing else holds the context.
 */
const scenes = new WeakMap<BodyTransformContext, KnownScenes>();

/** The very same scene for the same context and base, since every frame that plays asks for it. */
export function explodeSceneFor(context: BodyTransformContext, base: BodyTransforms | null = null): ExplodeScene {
  const known = scenes.get(context) ?? {};
  scenes.set(context, known);
  if (!base) return (known.rest ??= buildExplodeScene(context, null));
  // A pose that moves leaves nothing behind.
  if (known.posed?.base !== base) known.posed = { base, scene: buildExplodeScene(context, base) };
  return known.posed.scene;
}

/** `base` says where the bodies stand before anything explodes. */
function buildExplodeScene(context: BodyTransformContext, base: BodyTransforms | null): ExplodeScene {
  const assemblyScene = sceneOfContext(context);
  const { membership, riders, assembly } = assemblyScene;
  const axes = movingAxes(assemblyScene);
  // Seeding with the components puts them ahead of the other units, in the order of the assembly,
  // because a Map keeps the order of insertion. Those that get no body drop out below.
  const bodiesByUnit = new Map<string, ResultBody[]>(assembly.components.map(({ id }) => [componentKey(id), []]));
  for (const body of context.bodies) {
    // A body without an owner gets a key that no other body shares, and so becomes a unit by
    // itself.
    const key = membership.ownerOf.get(body.id) ?? `body:${body.id}`;
    addToList(bodiesByUnit, key, body);
  }
  const carried = carriedBodies(membership.carriedBy, bodiesByUnit);
  // The set makes a part with several bodies hand over its riders once.
  const ridersOn = (bodyIds: readonly string[]): readonly string[] =>
    [...new Set(bodyIds.map((id) => membership.ownerOf.get(id) ?? ""))].flatMap((part) => riders.get(part) ?? []);

  const units = [...bodiesByUnit].flatMap(([key, bodies]): ExplodeUnit[] => {
    // A body that `base` does not mention stands where its mesh has it, so its own box serves
    // unchanged.
    const placed = bodies.map(({ id, mesh, min, max }) => {
      const matrix = base?.get(id);
      const placement: RigidTransform | null = matrix ? rigidTransformOf(matrix) : null;
      return { mesh, placement, bounds: placement ? placeBounds({ min, max }, placement) : { min, max } };
    });
    const bounds = joinBounds(placed.map((body) => body.bounds));
    const [first] = bodies;
    // One NaN or infinite corner would spread into the bounds of the whole scene and from there
    // into the layout, so such a unit is left out, like one without bodies.
    if (!first || !bounds || ![...bounds.min, ...bounds.max].every(Number.isFinite)) return [];
    // Tells loose bodies by undoing the key made above: "body:b7" without its first five
    // characters is "b7", the id of its only body. Other keys are parsed back into a ref.
    const ref = first.id === key.slice("body:".length) ? null : parseComponentRefKey(key);
    const ownBodyIds = bodies.map(({ id }) => id);
    const bodyIds = [...ownBodyIds, ...(carried.get(key) ?? [])];
    const axis = axes.get(key);
    // The axis is turned by the placement of the first body, which stands for the whole unit.
    // Without a placement the axis is used as it is.
    const placement = placed[0]?.placement;
    const name = unitName(ref, first, assemblyScene, context);
    return [
      {
        key,
        ref,
        name,
        ownBodyIds,
        bodyIds,
        riderIds: ridersOn(bodyIds),
        bounds,
        path: unitPath(key, ref, first, context),
        shape: classifyUnitShape(placed),
        jointAxis: axis && placement ? transformDirectionBy(placement, axis) : (axis ?? null),
        fastener: FASTENER_NAME_PATTERN.test(name),
        grounded: componentOf(ref, context)?.grounded === true,
      },
    ];
  });
  return { units, bounds: joinBounds(units.map(({ bounds }) => bounds)) };
}

/**
 * Copies and loose bodies find no component here, so they count as not grounded and use their own
 * key at the end of their path.
 */
const componentOf = (ref: ComponentRef | null, { assemblyDocument }: BodyTransformContext) =>
  ref?.kind === "component" ? assemblyDocument.assembly.components.find(({ id }) => id === ref.componentId) : undefined;

function unitName(
  ref: ComponentRef | null,
  body: ResultBody,
  { assembly, instanceNames }: AssemblyScene,
  context: BodyTransformContext,
): string {
  if (!ref) return bodyDisplayName(body, context.items);
  const component = componentOf(ref, context);
  const folder = component && context.items.folders.find(({ id }) => id === component.folderId);
  // An empty label or folder name is passed over too, which `??` would let through.
  return componentRefLabel(assembly, ref, instanceNames) || folder?.name || component?.id || "";
}

function unitPath(
  key: string,
  ref: ComponentRef | null,
  body: ResultBody,
  context: BodyTransformContext,
): readonly string[] {
  const component = componentOf(ref, context);
  // A component stands in the path as its folder, not under its unit key.
  const own = component ? folderItemKey(component.folderId) : key;
  const around = [...foldersAround(component ? own : bodyItemKey(body.id), context.items)];
  // foldersAround lists from the inside out, so the order is turned to begin with the outermost.
  // The unit itself comes last.
  return [...around.map((id) => folderItemKey(id)).toReversed(), own];
}

/** By the part that the joint moves. */
function movingAxes({ assembly, axes }: AssemblyScene): ReadonlyMap<string, Vec3> {
  const directions = new Map<string, Vec3>();
  for (const { id, kind, child, lastAxis, suppressed } of assembly.joints) {
    // The last known axis steps in when the scene has none for this joint.
    const direction = (axes.axes.get(id) ?? lastAxis)?.direction;
    // A direction this short cannot be normalized reliably.
    if (suppressed || kind === "fixed" || !direction || vecLength(direction) <= 1e-9) continue;
    // When several joints move the same part, the last one in the list decides.
    directions.set(componentRefKey(child), vecNormalize(direction));
  }
  return directions;
}

/**
 * Hands the bodies of each unit to every carrier above it, not just to the nearest. If A carries B
 * and B carries C, then B gets the bodies of C, and A gets those of both B and C.
 */
function carriedBodies(
  carriedBy: ReadonlyMap<string, string>,
  bodiesByUnit: ReadonlyMap<string, readonly ResultBody[]>,
): ReadonlyMap<string, readonly string[]> {
  const carried = new Map<string, string[]>();
  for (const [key, bodies] of bodiesByUnit) {
    const met = new Set([key]);
    for (let carrier = carriedBy.get(key); carrier !== undefined; carrier = carriedBy.get(carrier)) {
      // Ends the walk when carriers form a ring. If A and B carry each other, each gets the bodies
      // of the other and neither gets its own a second time.
      if (met.has(carrier)) break;
      met.add(carrier);
      const ids = carried.get(carrier) ?? [];
      ids.push(...bodies.map(({ id }) => id));
      carried.set(carrier, ids);
    }
  }
  return carried;
}
