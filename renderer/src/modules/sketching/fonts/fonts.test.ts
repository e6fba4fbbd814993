/*
 * Checks the font catalogue and font loading together, through the provider and the loader that
 * each test installs. Both are module state, and setting either also drops cached fonts, so the
 * order of the calls within a test matters. Late answers come from promises that the test settles
 * itself, which lets a provider be replaced while its request is still running.
 */
import { readFile } from "node:fs/promises";
import { createRequire } from "node:module";
import { afterEach, describe, expect, it, vi } from "vitest";

import type { InstalledFont } from "./font-catalogue.ts";
import {
  hasSystemFonts,
  knownSketchFonts,
  listSketchFonts,
  setSystemFontProvider,
  sketchFontById,
  sketchFontLabel,
} from "./installed-fonts.ts";
import { layoutSketchText, loadedSketchFont, loadSketchFont, setBundledFontLoader } from "./load-font.ts";

const interFile = createRequire(import.meta.url).resolve("@fontsource/inter/files/inter-latin-400-normal.woff");
const readInter = (): Promise<Uint8Array> => readFile(interFile);

const font = (name: string, label = name): InstalledFont => ({ id: `system:${name}`, label, source: "system" });

const labels = async () => (await listSketchFonts()).map(({ label }) => label);

/** An answer that comes when the test says so. */
class Postponed<T> {
  /**
   * Must be declared before `promise`: the executor runs at once and puts the resolver here, which
   * a later initializer would overwrite.
   */
  answer: (value: T) => void = () => {};
  readonly promise = new Promise<T>((resolve) => {
    this.answer = resolve;
  });
}

// Taking the bundled loader away forgets every cached font, installed ones included.
afterEach(() => {
  setSystemFontProvider(undefined);
  setBundledFontLoader(undefined);
});

describe("the catalogue", () => {
  it("holds the packaged font alone where installed fonts are out of reach", async () => {
    expect(hasSystemFonts()).toBe(false);
    expect((await listSketchFonts()).map(({ id }) => id)).toEqual(["inter"]);
    // The bare prefix names no font, while a name after it yields an entry made from the id alone,
    // even without a provider.
    expect(sketchFontById("system:")).toBeUndefined();
    expect(sketchFontById("system:Futura-Bold")).toEqual(font("Futura-Bold"));
    expect([sketchFontLabel("system:Futura-Bold"), sketchFontLabel("comic")]).toEqual(["Futura-Bold", "comic"]);
  });

  it("lists installed fonts once, by name, and asks again after a failure", async () => {
    const list = vi.fn<() => Promise<InstalledFont[]>>();
    list.mockRejectedValueOnce(new Error("busy")).mockResolvedValue([font("Z", "Zapfino"), font("A", "Arial")]);
    setSystemFontProvider({ list, bytes: readInter });
    // Both calls wait for one request, so its failure counts once and leaves both with the
    // packaged font.
    expect(await Promise.all([labels(), labels()])).toEqual([["Inter"], ["Inter"]]);
    expect(list).toHaveBeenCalledTimes(1);
    expect(knownSketchFonts()).toHaveLength(1);
    const all = ["Inter", "Arial", "Zapfino"];
    expect(await Promise.all([labels(), labels()])).toEqual([all, all]);
    // A successful listing is kept, so this adds no request: one failure and one success make two.
    expect(await labels()).toHaveLength(3);
    expect(knownSketchFonts().map(({ label }) => label)).toEqual(all);
    expect(list).toHaveBeenCalledTimes(2);
    expect(sketchFontLabel("system:Z")).toBe("Zapfino");
  });

  it("forgets the fonts of an earlier provider, also those that it names late", async () => {
    const old = new Postponed<InstalledFont[]>();
    setSystemFontProvider({ list: () => old.promise, bytes: readInter });
    const late = listSketchFonts();
    setSystemFontProvider({ list: async () => [font("New")], bytes: readInter });
    // The earlier listing writes into its own map, which is no longer read once the provider has
    // been replaced.
    old.answer([font("Old")]);
    await late;
    await listSketchFonts();
    expect(knownSketchFonts().map(({ label }) => label)).toEqual(["Inter", "New"]);
  });
});

describe("loading", () => {
  it("reads a font once for all who ask, and again after a failure", async () => {
    const loader = vi.fn(readInter).mockRejectedValueOnce(new Error("offline"));
    setBundledFontLoader(loader);
    await expect(loadSketchFont("inter")).rejects.toThrow("offline");
    // The failed load has removed its cache entry, so the first call here starts a new load and
    // the second joins it. That makes two loader calls in all.
    const [first, second] = await Promise.all([loadSketchFont("inter"), loadSketchFont("inter")]);
    expect(first).toBe(second);
    expect(loadedSketchFont("inter")).toBe(first);
    expect(loader).toHaveBeenCalledTimes(2);
    expect((await layoutSketchText("inter", "I")).outline).toMatch(/^M/);
  });

  it("keeps the packaged font when the installed ones change, and nothing that an earlier provider sends late", async () => {
    setBundledFontLoader(readInter);
    const old = new Postponed<Uint8Array>();
    setSystemFontProvider({ list: async () => [], bytes: () => old.promise });
    await loadSketchFont("inter");
    // The provider is asked for the bytes within this call, before the next line replaces it. When
    // they arrive, the cache entry for this load is gone, so the caller still gets the font but it
    // isn't stored.
    const late = loadSketchFont("system:Inter-Regular");
    setSystemFontProvider({ list: async () => [], bytes: readInter });
    old.answer(await readInter());
    await late;
    expect(loadedSketchFont("system:Inter-Regular")).toBeUndefined();
    expect(loadedSketchFont("inter")).toBeDefined();
  });

  // The cleanup leaves neither provider nor loader here. The first two ids fail at the lookup, the
  // other two when their bytes are asked for.
  it.each([
    { id: "comic", message: 'Unknown font "comic"' },
    { id: "system:", message: 'Unknown font "system:"' },
    { id: "inter", message: "No font loader is installed" },
    {
      id: "system:Futura",
      message: 'The font "Futura" is not available here (installed fonts need the desktop app)',
    },
  ])("says why it can't load $id", async ({ id, message }) => {
    await expect(loadSketchFont(id)).rejects.toThrow(message);
  });

  it("refuses a file that would not fit into memory", async () => {
    // One byte over the limit of 96 MiB; the length is checked before the bytes reach the font
    // reader.
    setSystemFontProvider({ list: async () => [], bytes: async () => new Uint8Array(96 * 1024 * 1024 + 1) });
    await expect(loadSketchFont("system:Huge")).rejects.toThrow('The font file of "Huge" is too large to read');
  });
});
