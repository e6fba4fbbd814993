import type { JobMessage } from "./job-messages.ts";
import { holdLifeLine } from "./life-line.ts";

holdLifeLine();
self.addEventListener("message", ({ data }: MessageEvent<JobMessage>) => {
  if (data.type === "vanish") return self.close();
  if (data.type === "throw") throw new Error("boom");
  self.postMessage(data, {});
});
