/*
 * Turns the kernel's activity into the title, detail and fraction for a progress display, by
 * channel first and then by how far the job has come.
 */
import type { KernelActivity, KernelChannel } from "#kernel/client/kernel-client.ts";

const TITLES: Readonly<Record<KernelChannel, string>> = {
  document: "Updating model…",
  preview: "Computing preview…",
  background: "Testing parameter range…",
};

interface ActivityDescription {
  readonly title: string;
  readonly detail: string;
  /** From 0 to 1; null while it isn't known. */
  readonly fraction: number | null;
}

export function describeKernelActivity({ channel, progress }: KernelActivity): ActivityDescription {
  const title = TITLES[channel];
  if (!progress) return { title, detail: "Starting", fraction: null };
  const { phase, done, total, featureName } = progress;
  if (phase === "tessellate") return { title, detail: "Building the display mesh", fraction: 1 };
  // The count of finished steps is raised by one to name the running step: done 2 of 5 reads "(3
  // of 5)", while the fraction stays 2 / 5 = 0.4.
  const detail = `${featureName ?? "feature"} (${done + 1} of ${total})`;
  return { title, detail, fraction: total === 0 ? null : done / total };
}
