import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext } from "#interface/agent-api/session/handler-context.ts";
import { liveViewportSize } from "#view/capture/view-capture.ts";

/** Only the window has a 3D view, and only while one is open. */
export const hasOpenView = ({ host }: ApiHandlerContext): boolean =>
  host.server === "app" && liveViewportSize() !== null;

/** Whether the 3D view is to draw the picture; `choice` is the parameter `renderer`. */
export function chooseGpuRenderer(context: ApiHandlerContext, choice: unknown): boolean {
  if (choice === "software") return false;
  const isOpen = hasOpenView(context);
  if (choice === "gpu" && !isOpen) {
    throw new ApiError("unsupported", "The GPU renderer needs the app with its 3D view open", {
      hint: 'Use renderer "auto" or "software".',
    });
  }
  return isOpen;
}
