/*
 * Turns a motion study and a time into one value per driven `dof`, or into messages that say why
 * there is none. The time is first brought into the study; then each track is read from its keys
 * or computed from its formula. A pose is all or nothing: one failing track withholds every value.
 * Compiled formulas are kept between calls by track object, so a track has to be replaced rather
 * than changed in place.
 */
import type { Assembly } from "../assembly/assembly-document.ts";
import { clampDofValues, type DofValues } from "../assembly/kinematics/dof-values.ts";
import { compileExpression, type CompiledExpression } from "../expressions/compile.ts";

import { evaluateKeyTrack } from "./key-track.ts";
import type { FormulaTrack, MotionStudy } from "./motion-study.ts";

type ParameterValues = ReadonlyMap<string, number>;

export interface TrackProblem {
  readonly dof: string;
  readonly message: string;
}

/** The time within the study. A looping one still reaches its end, so that the last frame can be asked for. */
export function studyTime({ duration, loop }: MotionStudy, t: number): number {
  // Written as a negation so that NaN gives 0 too.
  if (!(t > 0)) return 0;
  // With a looping duration of 4, t = 4 stays 4, 5 becomes 1 and 8 becomes 0; without the loop, 5
  // stops at 4.
  return loop && t !== duration ? t % duration : Math.min(t, duration);
}

/** Every frame asks again. */
const compiled = new WeakMap<FormulaTrack, CompiledExpression | undefined>();

/** A text says why there is none. */
function formulaValue(track: FormulaTrack, time: number, parameters: ParameterValues): number | string {
  // Asks `has`, since an invalid formula is stored as undefined and would otherwise be compiled
  // again on each call.
  if (!compiled.has(track)) compiled.set(track, compileExpression(track.expr));
  const formula = compiled.get(track);
  if (!formula) return `The formula "${track.expr}" is not valid`;
  const unknown = formula.refs.filter((name) => name !== "t" && !parameters.has(name)).map((name) => `"${name}"`);
  if (unknown.length > 0) {
    const verb = unknown.length === 1 ? "is" : "are";
    return `The formula reads ${unknown.join(", ")}, which ${verb} neither t nor a parameter`;
  }
  // The time wins over a parameter that is also called t.
  const value = formula.evaluate((name) => (name === "t" ? time : parameters.get(name)));
  return value ?? `The formula has no value at t = ${time} s`;
}

function evaluateStudyTracks(
  { tracks }: MotionStudy,
  time: number,
  parameters: ParameterValues,
): { readonly values: DofValues; readonly problems: readonly TrackProblem[] } {
  const values: (readonly [string, number])[] = [];
  const problems: TrackProblem[] = [];
  for (const track of tracks) {
    const value = "keys" in track ? evaluateKeyTrack(track.keys, time) : formulaValue(track, time, parameters);
    // A string is a message, a number a value; the remaining tracks are still evaluated, so that
    // all problems are reported together.
    if (typeof value === "string") problems.push({ dof: track.dof, message: value });
    else values.push([track.dof, value]);
  }
  return { values: Object.fromEntries(values), problems };
}

/** Those at its start and its end; one for each track. */
export function studyProblems(study: MotionStudy, parameters: ParameterValues): readonly TrackProblem[] {
  const all = [0, study.duration].flatMap((time) => evaluateStudyTracks(study, time, parameters).problems);
  // Keeps the first problem of each `dof`, so one at the start goes before one at the end.
  return all.filter(({ dof }, index) => all.findIndex((other) => other.dof === dof) === index);
}

/** What the study does not drive keeps its `base` value. */
export function studyPoseValues(
  study: MotionStudy,
  t: number,
  parameters: ParameterValues,
  assembly: Assembly,
  base: DofValues = {},
): { readonly values: DofValues } | { readonly problem: string } {
  const { values, problems } = evaluateStudyTracks(study, studyTime(study, t), parameters);
  if (problems.length > 0) return { problem: problems.map(({ dof, message }) => `${dof}: ${message}`).join("; ") };
  // Later spreads win: clamped values replace the raw ones, and a driven value that the clamping
  // leaves out stays raw. `base` is taken over unclamped.
  return { values: { ...base, ...values, ...clampDofValues(assembly, values) } };
}
