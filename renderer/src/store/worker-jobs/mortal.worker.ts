/*
 * Sends each job back as its reply, unless its type asks for a failure.
 */
import type { JobMessage } from "./job-messages.ts";
import { takeJobs } from "./life-line.ts";

takeJobs(({ data }: MessageEvent<JobMessage>) => {
  if (data.type === "vanish") return self.close();
  if (data.type === "throw") throw new Error("boom");
  self.postMessage(data, {});
});
