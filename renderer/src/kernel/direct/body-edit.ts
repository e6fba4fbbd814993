import { stripDuplicateSuffix } from "#foundation/model/references/topology-keys.ts";
import { MODELLING_LIMIT_MS } from "#kernel/full-library/client.ts";
import { endsAttempts } from "#kernel/library/describe-error.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type {
  FallbackKey,
  KernelContext,
  NamedShape,
  ResolvedFace,
  RoleGenerator,
} from "#kernel/model/kernel-context.ts";
import { numberFaceNames } from "#kernel/naming/name-faces.ts";
import { joinPieces } from "#kernel/operations/pieces/join-pieces.ts";
import { closeSolid } from "#kernel/operations/solids/sew-faces.ts";
import { facesWithKey } from "#kernel/references/faces-by-key.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";
import type { OperationResult } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { Misfit } from "./misfit.ts";

/**
 * What works at all takes up to six seconds, and several times that on a slow or busy computer, where a saved part must
 * open as well; what takes longer goes on for minutes and then fails.
 */
const EDIT_LIMIT_MS = 30_000;
/** A body with more faces may take longer in proportion. */
const USUAL_FACES = 1000;

interface EditFrame {
  readonly context: KernelContext;
  readonly state: Pick<EvaluationState, "featureOrder">;
  readonly featureId: string;
}

export interface EditStep extends EditFrame {
  readonly state: EvaluationState;
  /** What messages call the step. */
  readonly label: string;
}

/**
 * In radians. Where a face leans exactly away from a fillet's border, as in most boxes, a last digit off keeps the
 * library from ending the fillet there. Leaning it past by so little moves no point by more than 0.0001 mm.
 */
const NUDGE = 1e-6;

/** What a face is followed by from one shape of an edit to the next. */
export const baseKeyOf = ({ key }: FaceName): string => stripDuplicateSuffix(key);

type Change = (edit: BodyEdit) => void | Promise<void>;

/** Changes a body as the whole of a step, which may take as long as such edits do. */
export function editBody(step: EditStep, body: BodyRecord, change: Change): Promise<void> {
  step.context.clock.limit(EDIT_LIMIT_MS * Math.max(1, body.faces.length / USUAL_FACES));
  return changeBody(step, body, change);
}

/** Changes a body in several goes. It takes the result only if that is sound, and is touched only if there is one. */
export async function changeBody(step: EditStep, body: BodyRecord, change: Change): Promise<void> {
  const { context, state, label } = step;
  const solid = solidsOf(context.oc, body.shape).length > 0 ? body.shape : solidInside(context.oc, body.shape);
  if (!solid) return context.fail(`${label} works on solids, but "${body.name}" is only a surface`);
  // Counters change as faces move, and the holes of a pattern differ in nothing else: each gets a key of its own.
  const marked = body.faces.map((face) => (baseKeyOf(face) === face.key ? face : { ...face, key: `${face.key}*` }));
  const storedKeys = new Map(marked.map(({ key }, index) => [key, body.faces[index]?.key ?? key]));
  const storedKeyOf = (key: string): string => storedKeys.get(stripDuplicateSuffix(key)) ?? key;
  const edited = async (nudge: number): Promise<BodyRecord> => {
    const edit = new BodyEdit(step, { ...body, shape: solid, faces: marked }, storedKeyOf, nudge);
    await change(edit);
    return edit.body;
  };
  const { shape, faces } = await edited(0).catch((misfit: unknown) => {
    if (!(misfit instanceof Misfit)) throw misfit;
    return edited(NUDGE).catch((error: unknown) => {
      throw endsAttempts(context.oc, error) ? error : misfit;
    });
  });
  if (shape === solid) return;
  if (!context.isSolidValid(shape) && context.isSolidValid(solid)) {
    context.fail(`${label} failed: the result is not a valid solid; try a smaller change`);
  }
  const unmark = (key: string): string => stripDuplicateSuffix(storedKeyOf(key));
  const names = faces.map(({ key, aliases }) => ({
    key: unmark(key),
    aliases: [...new Set(aliases.map(unmark))].filter((alias) => alias !== unmark(key)),
  }));
  body.faces = context.withKeys(faces, numberFaceNames(names, faces));
  body.shape = shape;
  state.touch(body.id);
}

/** Some systems write a solid as the closed surface around it. */
function solidInside(oc: Oc, shape: TopoDS_Shape): TopoDS_Shape | null {
  const isClosed = shape.ShapeType() === "TopAbs_SHELL" && oc.BRep_Tool.IsClosed(shape);
  return isClosed ? closeSolid(oc, [shape], "The surface encloses no solid") : null;
}

/** A body in the course of a direct edit. Positions of faces hold for one shape only; base keys hold throughout. */
export class BodyEdit {
  readonly context: KernelContext;
  readonly featureId: string;
  /** A copy: the model's own record stays as it is until the edit ends. */
  readonly body: BodyRecord;
  /** By what angle tilted faces turn aside. */
  readonly nudge: number;
  readonly #step: EditFrame;
  readonly #storedKeyOf: (key: string) => string;

  constructor(step: EditFrame, body: BodyRecord, storedKeyOf = (key: string): string => key, nudge = 0) {
    this.#step = step;
    this.nudge = nudge;
    this.context = step.context;
    this.featureId = step.featureId;
    this.body = body;
    this.#storedKeyOf = storedKeyOf;
  }

  get topology(): TopologyIndex {
    return this.context.topologyOf(this.body.shape);
  }

  get diagonal(): number {
    return this.context.diagonalOf(this.body.shape);
  }

  /** How long a split by the complete library may take. Its loading doesn't count. */
  async limitOfSplit(): Promise<number> {
    const { clock, fullLibrary } = this.context;
    await clock.waitUncounted(fullLibrary.prepare());
    clock.requireTime();
    return Math.min(MODELLING_LIMIT_MS, clock.timeLeftMs);
  }

  faceAt(index: number): ResolvedFace {
    const { topology } = this;
    const [face, geom] = [topology.faces[index], this.body.faces[index]];
    if (!face || !geom) throw new Error(`Body "${this.body.name}" has no face ${index}`);
    return { face, geom, topology, index };
  }

  keyAt(index: number): string {
    return baseKeyOf(this.faceAt(index).geom);
  }

  /** The face with the base key, or else the one that it has merged into. */
  find(key: string, message = "A moved face could not be found again"): ResolvedFace {
    const bearers = facesWithKey(this.body.faces, key);
    return this.faceAt(bearers.find((index) => this.keyAt(index) === key) ?? bearers[0] ?? this.fail(message));
  }

  /** Whether a face has this very base key. */
  has(key: string): boolean {
    return facesWithKey(this.body.faces, key).some((index) => this.keyAt(index) === key);
  }

  /** Fails the step; the window marks the face. */
  fail(message: string, face?: FaceName): never {
    return this.context.fail(message, face && { bodyId: this.body.id, faceKeys: [this.#storedKeyOf(face.key)] });
  }

  take({ shape, faces }: NamedShape): void {
    const { meshDerivedShapes } = this.context;
    if (meshDerivedShapes.has(this.body.shape)) meshDerivedShapes.add(shape);
    this.body.shape = shape;
    this.body.faces = faces;
  }

  /** Takes the result of an operation on the body, with its faces named by the history. */
  apply({ shape, history }: OperationResult, fallback?: FallbackKey, generators?: readonly RoleGenerator[]): void {
    const { context, body, featureId } = this;
    const step = this.#step;
    const keyOf = fallback ?? (() => `${featureId}:new`);
    this.take({ shape, faces: context.nameResult(shape, history, [body], step.state.featureOrder, keyOf, generators) });
    history.free();
  }

  combine(piece: NamedShape, operation: "join" | "cut"): void {
    this.context.clock.requireTime();
    this.context.combine(this.body, piece, operation, this.featureId, this.#step.state.featureOrder);
  }

  /** Makes one piece of several. */
  join(pieces: readonly NamedShape[]): NamedShape {
    return joinPieces(this.context, this.#step.state, this.featureId, pieces);
  }

  /** An edit that goes on from here and leaves this one alone. */
  branch(): BodyEdit {
    return new BodyEdit(this.#step, { ...this.body }, this.#storedKeyOf, this.nudge);
  }

  /** Tries one way of several: when it fails or answers false, the body is as it was. */
  async attempt(way: (edit: BodyEdit) => boolean | Promise<boolean>): Promise<boolean> {
    this.context.clock.requireTime();
    const trial = this.branch();
    try {
      if (!(await way(trial))) return false;
    } catch (error) {
      if (endsAttempts(this.context.oc, error)) throw error;
      this.context.clock.requireTime();
      return false;
    }
    this.take(trial.body);
    return true;
  }
}
