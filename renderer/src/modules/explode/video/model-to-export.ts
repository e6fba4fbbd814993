import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { settledDocument } from "#store/document/settled-document.ts";

/** The model after the latest edit. It stays as it is, whatever is edited later. */
export async function modelToExport(signal: AbortSignal): Promise<BodyTransformContext> {
  const state = await settledDocument();
  signal.throwIfAborted();
  return currentTransformContext(state);
}
