/*
 * Draws each step of an exploded view through the registered `view.render` handler and collects
 * the answers in step order. With a `path` the pictures become files in that folder; without one
 * their data comes back inline.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { getApiHandler } from "#store/api/api-registry.ts";

import { namedExplodeView } from "./explode-method.ts";
import { STEP_IMAGE_SIZE } from "./video-specs.ts";

/** One picture for each step, drawn as `view.render` draws. */
export async function handleStepImages(context: ApiHandlerContext, params: ApiParams) {
  const { path } = params;
  const view = namedExplodeView(params);
  const render = getApiHandler("view.render");
  if (!render) throw new ApiError("unsupported", "This build has no renderer (view.render)");
  const folder = isString(path) ? path.replace(/[/\\]+$/u, "") : null;
  if (folder !== null) {
    // The spec of this method covers reading only, so writing needs its own permission, asked for
    // before the folder is made.
    context.requireCapability("filesystem.write", "explode.stepImages {path}");
    await context.host.makeFolder?.(folder);
  }
  const images: unknown[] = [];
  for (const [step, { name }] of view.steps.entries()) {
    // Step 0 becomes `step-01.png`. The padding is a minimum, so step 99 becomes `step-100.png`.
    const file = `step-${String(step + 1).padStart(2, "0")}.png`;
    // The caller's `render` options come first, so the size and the step set here win over the
    // same keys in them.
    const options = {
      ...(isRecord(params.render) && params.render),
      width: isFiniteNumber(params.width) ? params.width : STEP_IMAGE_SIZE.width,
      height: isFiniteNumber(params.height) ? params.height : STEP_IMAGE_SIZE.height,
      explode: { view: view.id, step },
      ...(folder !== null && { path: `${folder}/${file}` }),
    };
    // oxlint-disable-next-line no-await-in-loop -- each picture is large, so only one exists at a time
    const drawn = await render(context, options, "view.render");
    // A reported path replaces the data in the answer; if there is neither, `data` is null.
    const { byteLength = null, path: written, data = null } = fieldsOf(drawn);
    images.push({ step, name, byteLength, ...(isString(written) ? { path: written } : { data }) });
  }
  return { images, count: images.length };
}
