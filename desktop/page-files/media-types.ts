/**
 * Finds the `Content-Type` for a file's extension.
 */
const SCRIPT = "text/javascript; charset=utf-8";
const JSON_TEXT = "application/json; charset=utf-8";

/** By the file's extension. */
const MEDIA_TYPES = new Map([
  [".html", "text/html; charset=utf-8"],
  [".js", SCRIPT],
  [".mjs", SCRIPT],
  [".css", "text/css; charset=utf-8"],
  [".json", JSON_TEXT],
  [".map", JSON_TEXT],
  [".wasm", "application/wasm"],
  [".svg", "image/svg+xml"],
  [".png", "image/png"],
  [".txt", "text/plain; charset=utf-8"],
]);

/**
 * Expects the dot and ignores case: ".SVG" gives "image/svg+xml". An unknown or empty extension
 * counts as plain bytes.
 */
export const mediaTypeOf = (extension: string): string =>
  MEDIA_TYPES.get(extension.toLowerCase()) ?? "application/octet-stream";
