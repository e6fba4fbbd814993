import { preferencesStore } from "#store/preferences/preferences-store.ts";

const SOFTWARE = ["swiftshader", "llvmpipe", "softpipe", "lavapipe", "software", "microsoft basic render"];

export const isSoftwareRenderer = (name: string): boolean => SOFTWARE.some((part) => name.toLowerCase().includes(part));

/** What draws for this window; null when nothing can. */
function probeRendererName(): string | null {
  try {
    const gl = document.createElement("canvas").getContext("webgl2");
    if (!gl) return null;
    const info = gl.getExtension("WEBGL_debug_renderer_info");
    const name: unknown = gl.getParameter(info ? info.UNMASKED_RENDERER_WEBGL : gl.RENDERER);
    gl.getExtension("WEBGL_lose_context")?.loseContext();
    return typeof name === "string" ? name : null;
  } catch {
    return null;
  }
}

/** Without a graphics card, fine shading would make the view jerk. It's no choice of the user's, so it isn't kept. */
export function applyRendererProbe(): void {
  if (typeof document === "undefined" || preferencesStore.getState().renderQualityChosen) return;
  const name = probeRendererName();
  if (name !== null && isSoftwareRenderer(name)) preferencesStore.setState({ renderQuality: "standard" });
}
