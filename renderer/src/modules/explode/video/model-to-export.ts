import type { BodyTransformContext } from "#foundation/model/body-transforms/body-transforms.ts";
import { currentTransformContext } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { whenSavedStateLoaded } from "#store/project-file/saver-registry.ts";

/** The model after the latest edit. It stays as it is, whatever is edited later. */
export async function modelToExport(signal: AbortSignal): Promise<BodyTransformContext> {
  await whenSavedStateLoaded();
  await documentStore.getState().whenSettled();
  signal.throwIfAborted();
  return currentTransformContext();
}
