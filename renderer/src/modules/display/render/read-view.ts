/*
 * Turns a request's view into a camera view: a record gives azimuth and elevation as numbers, a
 * known name stays as it is, and anything else becomes "iso".
 */
import { isRecord } from "#foundation/basics/values/value-tests.ts";
import type { RenderView } from "#foundation/viewing/camera/render-camera.ts";
import { STANDARD_VIEWS, type StandardView } from "#foundation/viewing/camera/standard-views.ts";

/**
 * Object.hasOwn keeps out inherited names such as "toString".
 */
const isStandardView = (value: unknown): value is StandardView =>
  typeof value === "string" && Object.hasOwn(STANDARD_VIEWS, value);

/** A view as requests name it; "iso" when there is none. */
export function readView(value: unknown): RenderView {
  if (isRecord(value)) return { azimuth: Number(value.azimuth), elevation: Number(value.elevation) };
  return isStandardView(value) ? value : "iso";
}
