/*
 * Checks that preferences outlive the store that holds them. Most tests build stores over a map in
 * memory, so a second store on the same map stands for the next start. The damage report and the
 * last test use the shared store instead, which was made over the device's storage when its module
 * was imported.
 */
import { expect, it, onTestFinished, vi } from "vitest";

import { DEFAULT_PREFERENCES, parsePreferences } from "#foundation/viewing/preferences/preferences.ts";
import { deviceStorage, type DeviceStorage } from "#store/device-storage.ts";
import { setNotifier } from "#store/notices.ts";

import {
  createPreferencesStore,
  preferencesStore,
  PREFERENCES_STORAGE_KEY,
  reportDamagedPreferences,
} from "./preferences-store.ts";

function memoryStorage(): DeviceStorage & { readonly texts: Map<string, string> } {
  const texts = new Map<string, string>();
  return { texts, read: (key) => texts.get(key) ?? null, write: (key, text) => void texts.set(key, text) };
}

it("finds every choice again at the next start", () => {
  const storage = memoryStorage();
  const { getState } = createPreferencesStore(storage);
  // Both were never defaults that the user could have been given, so only the flags keep them.
  getState().setPreference("projection", "perspective");
  getState().setPreference("labels", "hover");
  // A setting is replaced whole, so the other snaps must be spread in, or midpoints would be lost.
  getState().setPreference("snaps", { ...getState().snaps, points: false });
  expect(createPreferencesStore(storage).getState()).toMatchObject({
    projection: "perspective",
    labels: "hover",
    snaps: { points: false, midpoints: true },
  });
});

it("goes back to the defaults, but remembers that there is a pen", () => {
  const storage = memoryStorage();
  const { getState } = createPreferencesStore(storage);
  getState().setPreference("penSeen", true);
  getState().setPreference("shortcuts", { "tools.extrude": "Q" });
  getState().setPreference("renderQuality", "standard");
  getState().resetPreferences();
  const text = storage.texts.get(PREFERENCES_STORAGE_KEY) ?? null;
  // The whole text is compared, so a renderQualityChosen flag left over from the choice above
  // would fail here.
  expect(JSON.parse(text ?? "")).toEqual({ ...DEFAULT_PREFERENCES, penSeen: true });
  expect(parsePreferences(text)).toEqual({ ...DEFAULT_PREFERENCES, penSeen: true });
});

it("says only once that stored settings are damaged", () => {
  const storage = memoryStorage();
  storage.write(PREFERENCES_STORAGE_KEY, '{"fov":"wide"}');
  // The report looks up read and write on this shared object at each call, so spies reach it
  // although the store was made earlier.
  vi.spyOn(deviceStorage, "read").mockImplementation((key) => storage.read(key));
  vi.spyOn(deviceStorage, "write").mockImplementation((key, text) => storage.write(key, text));
  const told = vi.fn();
  setNotifier(told);
  onTestFinished(() => {
    setNotifier(null);
    vi.restoreAllMocks();
  });
  reportDamagedPreferences();
  expect(told).toHaveBeenCalledOnce();
  // The first report overwrote the damaged text with the store's full state, so this one reads
  // sound text and stays silent.
  reportDamagedPreferences();
  expect(told).toHaveBeenCalledOnce();
});

it("works where nothing can be stored", () => {
  preferencesStore.getState().setPreference("units", "in");
  expect(preferencesStore.getState().units).toBe("in");
});
