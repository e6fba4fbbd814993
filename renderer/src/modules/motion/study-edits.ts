/*
 * Computes edits to motion studies without touching any store: the functions take studies and
 * return new ones, and the caller commits them. Bad input throws a `MotionEditError` before
 * anything is returned. Recording merges a pose into the tracks, and the default tracks give a new
 * study a first movement.
 */
import { withFields } from "#foundation/basics/values/with-fields.ts";
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { nextSuffixedId } from "#foundation/model/assembly/element-ids.ts";
import { dofValue, setDofValue, type DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, backDrivenDofs } from "#foundation/model/assembly/kinematics/dofs.ts";
import { FEATURE_CONTEXT } from "#foundation/model/document/validation-contexts.ts";
import {
  findMotionStudy,
  missingStudyText,
  MOTION_LIMITS,
  type KeyTrack,
  type MotionStudy,
  type MotionTrack,
} from "#foundation/model/motion/motion-study.ts";
import { validateMotionStudies } from "#foundation/model/motion/validate-studies.ts";

import { MotionEditError } from "./motion-errors.ts";

export const DEFAULT_DURATION = 4;
/**
 * Seconds within which two keys count as one, so that rounding in a time does not leave two keys
 * side by side.
 */
const SAME_TIME = 1e-9;

export type StudyFields = Partial<Omit<MotionStudy, "id">>;

/** Refuses what the project file could not hold. */
export const checkedStudies = (studies: unknown): readonly MotionStudy[] =>
  validateMotionStudies(studies, {
    ...FEATURE_CONTEXT,
    fail(path, message) {
      throw new MotionEditError(`${path}: ${message}`);
    },
  });

export function requireMotionStudy(studies: readonly MotionStudy[], ref: string): MotionStudy {
  const study = findMotionStudy(studies, ref);
  if (!study) throw new MotionEditError(missingStudyText(studies, ref), "notFound");
  return study;
}

export function createMotionStudy(studies: readonly MotionStudy[], fields: Partial<MotionStudy>): MotionStudy {
  const ids = studies.map(({ id }) => id);
  // Defaults apply only to fields left out: with one study present, the next is named "Motion 2".
  const { id = nextSuffixedId("study", ids), name = `Motion ${studies.length + 1}` } = fields;
  const { duration = DEFAULT_DURATION, loop, tracks = [] } = fields;
  if (ids.includes(id)) throw new MotionEditError(`A motion study "${id}" exists already`);
  return { id, name, duration, ...(loop && { loop }), tracks };
}

/**
 * Leaving `loop` out keeps the stored value, while false is passed on as undefined to clear it.
 */
export const updateMotionStudy = (study: MotionStudy, { loop, ...fields }: StudyFields): MotionStudy =>
  withFields(study, { ...fields, ...(loop !== undefined && { loop: loop || undefined }) });

function withKey(track: KeyTrack, t: number, value: number): KeyTrack {
  // Read before the old key is filtered out below; with several keys at this time, the last one's
  // easing counts.
  const ease = track.keys.findLast((key) => Math.abs(key.t - t) <= SAME_TIME)?.ease;
  const others = track.keys.filter((key) => Math.abs(key.t - t) > SAME_TIME);
  return { ...track, keys: [...others, { t, value, ...(ease && { ease }) }].toSorted((a, b) => a.t - b.t) };
}

/** Formulas stay as they are; a new track starts from rest. */
export function recordStudyKeys(study: MotionStudy, t: number, values: DofValues): MotionStudy {
  // Written as a negation so that NaN is refused too.
  if (!(t >= 0 && t <= study.duration)) throw new MotionEditError(`The key time must be within 0…${study.duration} s`);
  // Includes tracks with formulas, so a joint driven by one gets no second track.
  const driven = new Set(study.tracks.map(({ dof }) => dof));
  // When recording at 0 s, this first key is itself replaced and the track has just one.
  const added = Object.keys(values)
    .filter((dof) => !driven.has(dof))
    .map((dof) => ({ dof, keys: [{ t: 0, value: 0 }] }));
  // `hasOwn` keeps names that objects inherit from counting as recorded values.
  const tracks = [...study.tracks, ...added].map((track) =>
    "keys" in track && Object.hasOwn(values, track.dof) ? withKey(track, t, dofValue(values, track.dof)) : track,
  );
  if (tracks.length > MOTION_LIMITS.tracks) throw new MotionEditError(`At most ${MOTION_LIMITS.tracks} tracks`);
  return { ...study, tracks };
}

/** The first joint goes to its upper end and back, and what is geared to it goes along. */
export function defaultStudyTracks(assembly: Assembly, duration: number): readonly MotionTrack[] {
  const dofs = assemblyDofs(assembly);
  // Prefers a real joint and takes a coupling only when there is nothing else.
  const dof = dofs.find(({ kind }) => kind !== "coupling") ?? dofs[0];
  if (!dof) return [];
  // Without limits a turn goes to 360° and other units to 10. Limits of −30…90 give a way from 0
  // to 90, 20…50 from 20 to 50, and −90…0 from 0 to −90.
  const [lo, hi] = dof.limits ?? [0, dof.unit === "deg" ? 360 : 10];
  // A joint that moves only the negative way would otherwise stand still.
  const [start, far] = hi > 0 ? [Math.max(lo, 0), hi] : [hi, lo];
  // A geared joint is moved through its coupling, so the track must name the coupling.
  const driver = backDrivenDofs(assembly).get(dof.id)?.couplingId ?? dof.id;
  // Converts a joint value into the driver's: if the joint turns 2 for each 1 of the coupling, 360
  // becomes 180.
  const at = (value: number): number => dofValue(setDofValue(assembly, {}, dof.id, value), driver);
  const keys = [
    { t: 0, value: at(start), ease: "easeInOut" },
    { t: duration / 2, value: at(far), ease: "easeInOut" },
    { t: duration, value: at(start) },
  ] as const;
  return [{ dof: driver, keys }];
}
