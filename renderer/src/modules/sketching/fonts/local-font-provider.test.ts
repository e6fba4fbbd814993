/*
 * Checks the provider against two made-up queries: one filters a fixed list by name, the other
 * never answers.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import { localFontProvider } from "./local-font-provider.ts";

const font = (postscriptName: string, fullName: string) => ({
  postscriptName,
  fullName,
  family: "Sans",
  style: "Bold",
  blob: async () => new Blob([fullName]),
});

it("lists each named font once, and finds the file of one that was not listed", async () => {
  const fonts = [font("A", "First"), font("A", "Twin"), font("", "Nameless"), font("B", "")];
  const provider = localFontProvider(async (asked) =>
    fonts.filter((one) => asked?.postscriptNames.includes(one.postscriptName) ?? true),
  );
  const bytes = (name: string) => provider.bytes({ id: `system:${name}`, label: name, source: "system" });
  // Asked before any listing, so the query is made for this name alone, and the first of the two
  // matches wins.
  expect(new TextDecoder().decode(await bytes("A"))).toBe("First");
  await expect(bytes("C")).rejects.toThrow('The font "C" is not installed on this computer');
  // The twin and the nameless font drop out, and an empty full name gives way to the PostScript
  // name.
  expect(await provider.list()).toMatchObject([
    { id: "system:A", label: "First" },
    { id: "system:B", label: "B" },
  ]);
});

it("doesn't wait for ever", async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const listing = localFontProvider(() => new Promise(() => {})).list();
  // `list` has already set its timer by the time it returns its promise, so moving the clock
  // reaches it.
  vi.advanceTimersByTime(6000);
  await expect(listing).rejects.toThrow("Installed fonts did not answer");
});
