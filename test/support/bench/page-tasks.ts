import type { Page } from "playwright-core";
import { expect } from "vitest";

import { reportAgainstYardstick } from "./yardstick.ts";

/** In microseconds: how long it lasted, and for how much of that its thread was running. */
interface TraceEvent {
  readonly name: string;
  readonly tid: number;
  readonly dur?: number;
  readonly tdur?: number;
  readonly args: { readonly name?: string };
}

const LONGEST_TASK_MS = 100;

export function reportLongestTask(work: string, tasks: readonly TraceEvent[]): void {
  const longest = (time: "dur" | "tdur"): number => Math.max(...tasks.map((task) => (task[time] ?? 0) / 1000));
  // Without a graphics card the page also waits, far longer, for pictures to be drawn.
  console.log(`with all waiting: ${Math.round(longest("dur"))} ms`);
  reportAgainstYardstick(`processor time of the longest task while ${work}`, longest("tdur"), LONGEST_TASK_MS);
}

export async function tasksDuring(page: Page, work: () => Promise<void>): Promise<readonly TraceEvent[]> {
  const browser = page.context().browser();
  await browser?.startTracing(page, { categories: ["disabled-by-default-devtools.timeline"] });
  await work();
  const events: readonly TraceEvent[] = JSON.parse(String(await browser?.stopTracing())).traceEvents;
  const pageThreads = new Set(events.filter(({ args }) => args.name === "CrRendererMain").map(({ tid }) => tid));
  const tasks = events.filter(({ name, tid }) => name === "RunTask" && pageThreads.has(tid));
  expect(tasks).not.toHaveLength(0);
  return tasks;
}
