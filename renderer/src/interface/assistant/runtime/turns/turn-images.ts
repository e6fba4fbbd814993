import type { AgentImage } from "../../tools/run-tool.ts";
import { assistantStore } from "../assistant-store.ts";
import { localEventBase, postEvent } from "../local-events.ts";

import { imageKey } from "./flush-transcript.ts";

const MAX_IMAGES_OF_ROW = 8;
const MAX_ROWS = 24;

/** Shows a picture that the agent looks at beside the step that asked for it. */
export function attachTurnImage({ mediaType, data, label }: AgentImage, threadId: string): void {
  const key = runningRowKey(label) ?? postRow(label, threadId);
  const image = { data: `data:${mediaType};base64,${data}`, label };
  assistantStore.setState(({ images }) => {
    const all = new Map(images);
    all.set(key, [...(images.get(key) ?? []), image].slice(-MAX_IMAGES_OF_ROW));
    return { images: new Map([...all].slice(-MAX_ROWS)), lastImage: image };
  });
}

/** Some agents report a call only when it is done: an earlier one's row is not the place for this picture. */
function runningRowKey(method: string): string | undefined {
  const ended = new Set<string>();
  for (const event of assistantStore.getState().live.toReversed()) {
    if (event.kind !== "command") continue;
    const key = imageKey(event);
    if (event.state !== "running" && event.state !== "queued") ended.add(key);
    else if (!ended.has(key) && event.command.replaceAll("_", ".").includes(method)) return key;
  }
  return undefined;
}

function postRow(command: string, threadId: string): string {
  const base = localEventBase(threadId);
  const operationId = `render-${base.id}`;
  postEvent({ ...base, kind: "command", operationId, command, state: "completed" });
  return imageKey({ ...base, operationId });
}
