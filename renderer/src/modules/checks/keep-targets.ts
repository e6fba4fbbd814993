/*
 * Rewrites the face and edge keys inside checks when a new evaluation has replaced the bodies they
 * point into. A subscription to the document store remembers the checks and bodies that last
 * belonged together. When the evaluation changes, the bodies a check names are compared with their
 * remembered selves, the old keys are looked up in the new bodies, and the checks are stored again
 * if a key came out different.
 */
import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { bodyMotion, liesAsBefore } from "#foundation/model/evaluation/body-motion.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import { renumberedEdge, renumberedFace, type RenumberedBody } from "#foundation/model/evaluation/renumbered.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { CheckRecord } from "#store/checks/check-record.ts";
import { documentStore } from "#store/document/document-store.ts";

interface Target {
  readonly bodyId: string;
  readonly key: string;
}

const isTarget = (value: unknown): value is Target => isRecord(value) && isString(value.bodyId) && isString(value.key);

/**
 * Searches params at any depth, since each kind of check may nest its targets differently. A
 * target is not searched any further itself.
 */
function targetsIn(value: unknown): readonly Target[] {
  if (isTarget(value)) return [value];
  return isRecord(value) || Array.isArray(value) ? Object.values(value).flatMap(targetsIn) : [];
}

/**
 * Rebuilds the value along the same paths that targetsIn searches; the two must agree on what a
 * target is.
 */
function withTargets(value: unknown, follow: (target: Target) => Target): unknown {
  if (isTarget(value)) return follow(value);
  if (Array.isArray(value)) return value.map((item) => withTargets(item, follow));
  return isRecord(value) ? recordWithTargets(value, follow) : value;
}

const recordWithTargets = (record: Readonly<Record<string, unknown>>, follow: (target: Target) => Target) =>
  Object.fromEntries(Object.entries(record).map(([name, member]) => [name, withTargets(member, follow)]));

/** Many checks measure the same few bodies, so each of them is compared once. */
function bodyChanges(before: readonly ResultBody[], after: readonly ResultBody[]) {
  const known = new Map<string, RenumberedBody | null>();
  return (bodyId: string): RenumberedBody | null => {
    // Undefined means not compared yet. Null is a remembered answer as well: the body is missing
    // on one side or is the very same object, so there is nothing to follow.
    const last = known.get(bodyId);
    if (last !== undefined) return last;
    const [old, now] = [findBody({ bodies: before }, bodyId), findBody({ bodies: after }, bodyId)];
    const isChanged = old !== undefined && now !== undefined && old !== now;
    const motion = isChanged && !liesAsBefore(old, now) ? bodyMotion(old, now) : null;
    const change = isChanged ? { before: old, after: now, motion } : null;
    known.set(bodyId, change);
    return change;
  };
}

function followed(check: CheckRecord, changeOf: (bodyId: string) => RenumberedBody | null): CheckRecord {
  // The changes of all named bodies are gathered before any key is replaced, because the motion of
  // one may be needed for another.
  const changes = targetsIn(check.params).flatMap(({ bodyId }) => changeOf(bodyId) ?? []);
  if (changes.length === 0) return check;
  // A plate that was turned about its middle lies as before: what else was measured tells.
  const moved = changes.find(({ motion }) => motion)?.motion ?? null;
  let isSame = true;
  const params = recordWithTargets(check.params, (target) => {
    const change = changeOf(target.bodyId);
    if (!change) return target;
    // If a check names a plate that seems to lie as before and a post that went half round, the
    // plate has no motion of its own and takes the post's.
    const body = { ...change, motion: change.motion ?? moved };
    // A key with "|" in it is looked up as an edge, any other as a face.
    const found = (target.key.includes("|") ? renumberedEdge : renumberedFace)(body, target.key);
    // A target whose key finds no counterpart keeps its old key instead of being dropped.
    if (!found || found.key === target.key) return target;
    isSame = false;
    return { ...target, key: found.key };
  });
  // Handing back the same object tells the caller that this check needs no change.
  return isSame ? check : { ...check, params };
}

/** Checks go on measuring the same faces and edges when a part is turned, within the same step of undo. */
export function keepTargetsWithParts(): void {
  let known: { readonly checks: readonly CheckRecord[]; readonly bodies: readonly ResultBody[] } | null = null;
  documentStore.subscribe((state, former) => {
    const { features, evaluation, evaluationPending, checks, documentGeneration } = state;
    // Must come before the evaluation is compared, or the bodies of the former document would be
    // matched with those of the new one.
    if (documentGeneration !== former.documentGeneration) known = null;
    if (evaluation === former.evaluation) {
      // While features are ahead of the evaluation, the remembered pair stays as it is, so the
      // next evaluation is compared with the bodies the checks were made for.
      const isAhead = evaluationPending || features !== former.features;
      if (!isAhead) known = { checks, bodies: evaluation.bodies };
      return;
    }
    const last = known;
    // Undo and redo bring checks back that fit already.
    const changeOf = bodyChanges(last?.bodies ?? [], evaluation.bodies);
    // Checks are recognised by identity, so a record that was added, edited or brought back since
    // is left alone.
    const next = mapChanged(checks, (check) => (last?.checks.includes(check) ? followed(check, changeOf) : check));
    // Remembered before the write below, which notifies this listener again; that time the
    // evaluation is unchanged, so nothing is followed twice.
    known = { checks: next, bodies: evaluation.bodies };
    if (next !== checks) documentStore.setState({ checks: next });
  });
}
