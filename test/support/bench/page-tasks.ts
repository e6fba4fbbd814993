import type { Page } from "playwright-core";
import { expect } from "vitest";

/** In microseconds: how long it lasted, and for how much of that its thread was running. */
interface TraceEvent {
  readonly name: string;
  readonly tid: number;
  readonly dur?: number;
  readonly tdur?: number;
  readonly args: { readonly name?: string };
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
