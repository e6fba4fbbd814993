/*
 * Gives failed motion edits and failed sweeps separate classes under one base, so that callers can
 * catch either kind alone.
 */
import { CodedError } from "#foundation/basics/text/coded-error.ts";

export class MotionError extends CodedError<"notFound" | "conflict" | "unsupported"> {}

export class MotionEditError extends MotionError {
  override readonly name = "MotionEditError";
}

export class MotionSweepError extends MotionError {
  override readonly name = "MotionSweepError";
}
