/*
 * Checks the slice store against a stubbed host whose answers each test writes itself, and the
 * filter of the printer list besides. The store is shared by all tests, so its first state is
 * captured once and put back after each. The actions of that captured state stay usable, since
 * they read the current state when called.
 */
import { afterEach, expect, it, vi } from "vitest";

import type { OrcaAccess, OrcaPresetInfo } from "#interface/host/slicer-bridge.ts";

import { sliceStore } from "./slice-store.ts";
import { printerOptions } from "./ui/preset-options.ts";

const presets = (kind: OrcaPresetInfo["kind"], ...names: readonly string[]): OrcaPresetInfo[] =>
  names.map((name) => ({ name, kind, origin: "app", vendor: "BBL" }));
/**
 * The process carries the printer's name, which shows whose presets ended up in the state. PETG
 * stands first, so a PLA that is kept can't come from taking the first.
 */
const madeFor = (printer: string) =>
  ({
    ok: true,
    printer,
    printerSystem: printer,
    processes: presets("process", `Fine for ${printer}`),
    filaments: presets("filament", "PETG", "PLA"),
  }) as const;

/**
 * May be called again within a test to change the answers, as the store asks the host anew for
 * each action.
 */
function useOrca(answer: OrcaAccess["presets"]): void {
  const orca = { status: async () => ({ available: true, path: "/orca", reason: null }), presets: answer };
  vi.stubGlobal("window", { korvath: { slicers: { orca } } });
}

const initial = sliceStore.getState();
afterEach(() => {
  vi.unstubAllGlobals();
  sliceStore.setState(initial);
});

it("stays with the printer chosen last when an earlier one's presets come late", async () => {
  let answerSlow: (() => void) | undefined;
  useOrca(async (printer) => {
    if (printer === "Slow") await new Promise<void>((resolve) => void (answerSlow = resolve));
    return madeFor(String(printer));
  });
  // Neither printer has the process "Former", but both have PLA: the one must give way and the
  // other stay.
  initial.setChoice({ process: "Former", filament: "PLA" });
  // Not awaited, as its answer hangs until answerSlow is called, after Quick has been settled.
  const slow = initial.choosePrinter("Slow");
  await initial.choosePrinter("Quick");
  answerSlow?.();
  await slow;
  expect(sliceStore.getState()).toMatchObject({
    choice: { printer: "Quick", process: "Fine for Quick", filament: "PLA" },
    loading: false,
  });
});

it("asks again for presets that were refused, and drops a printer that is gone", async () => {
  const printers = { ok: true, printers: presets("machine", "A1") } as const;
  useOrca(async (printer) => (printer === null ? printers : { ok: false, error: "Broken." }));
  initial.setChoice({ printer: "Sold" });
  await initial.refresh();
  expect(sliceStore.getState()).toMatchObject({ choice: { printer: "" }, error: null });
  // The refusal leaves an empty list, which makes the refresh below ask for the presets again.
  await initial.choosePrinter("A1");
  expect(sliceStore.getState()).toMatchObject({ error: "Broken.", processes: [] });
  useOrca(async () => madeFor("A1"));
  await initial.refresh();
  expect(sliceStore.getState()).toMatchObject({ error: null, choice: { process: "Fine for A1" } });
});

it("keeps the chosen printer while the list of printers can't be read", async () => {
  useOrca(async () => ({ ok: false, error: "Locked." }));
  initial.setChoice({ printer: "A1" });
  await initial.refresh();
  expect(sliceStore.getState()).toMatchObject({ error: "Locked.", printers: [], choice: { printer: "A1" } });
});

it("filters printers by name and vendor, but never the user's own or the chosen one", () => {
  const own: OrcaPresetInfo = { name: "Mine", kind: "machine", origin: "user", vendor: null };
  // Both x1 and bbl must occur in name and vendor together, so P1S drops out. A1 fails too, but
  // comes back at the front as the chosen one.
  const options = printerOptions([own, ...presets("machine", "X1 Carbon", "P1S", "A1")], " x1  bbl", "A1");
  expect(options.map(({ label }) => label)).toEqual(["A1", "Mine (yours)", "X1 Carbon"]);
});
