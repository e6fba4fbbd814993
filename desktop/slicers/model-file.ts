import { lastComponent } from "./slicer-paths.ts";

const MAX_HANDOFF_BYTES = 512 * 2 ** 20;

/** The bytes of a model that came from the page, or why it can't be used. */
export function receivedModel(model: unknown, use: "hand off" | "slice"): Uint8Array | string {
  if (!ArrayBuffer.isView(model)) return "Invalid model data.";
  if (model.byteLength === 0 || model.byteLength > MAX_HANDOFF_BYTES) {
    return `The model is empty or too large to ${use}.`;
  }
  return new Uint8Array(model.buffer, model.byteOffset, model.byteLength);
}

/** A project's name as a file may bear it, also without the characters of `alsoRefused`. */
export function safeModelName(name: unknown, alsoRefused = ""): string {
  const refused = new RegExp(`[\\\\/:*?"<>|\\x00-\\x1f${alsoRefused}]+`, "gu");
  const cleaned = (typeof name === "string" ? name : "")
    .trim()
    .replaceAll(refused, "_")
    .replaceAll(/^[.\s]+|[.\s]+$/gu, "");
  return Array.from(cleaned).slice(0, 60).join("") || "Model";
}

const twoDigits = (...numbers: readonly number[]): string =>
  numbers.map((number) => String(number).padStart(2, "0")).join("");

/** The local time, such as "20260314-093005". */
export const timeStamp = (now: Date): string =>
  `${twoDigits(now.getFullYear(), now.getMonth() + 1, now.getDate())}-${twoDigits(now.getHours(), now.getMinutes(), now.getSeconds())}`;

export const slicedDisplayName = (path: string): string =>
  lastComponent(path).replace(/\.gcode(?:\.3mf)?$/iu, "") || "Model";
