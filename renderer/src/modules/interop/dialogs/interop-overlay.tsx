/** Everything that import and export show over the workspace. */
export function InteropOverlay() {
  return null;
}
