import {
  arePreferencesDamaged,
  DEFAULT_PREFERENCES,
  parsePreferences,
  type Preferences,
} from "#foundation/viewing/preferences/preferences.ts";
import { deviceStorage, type DeviceStorage } from "#store/device-storage.ts";
import { notify } from "#store/notices.ts";
import { createStore, type Store } from "#store/observable.ts";

export const PREFERENCES_STORAGE_KEY = "vovarovad.korvath.preferences.v1";

export interface PreferenceActions {
  setPreference<Key extends keyof Preferences>(key: Key, value: Preferences[Key]): void;
  /** Back to the defaults; that a pen has been used stays known. */
  resetPreferences(): void;
}

/** The flags that tell a choice from a default. */
const CHOSEN_FLAGS: Partial<Readonly<Record<keyof Preferences, Partial<Preferences>>>> = {
  labels: { labelsChosen: true },
  navigationPreset: { navigationPresetChosen: true },
  projection: { projectionChosen: true },
  renderQuality: { renderQualityChosen: true },
};

export const createPreferencesStore = (storage: DeviceStorage): Store<Preferences & PreferenceActions> =>
  createStore((set, get) => {
    const change = (preferences: Partial<Preferences>): void => {
      set(preferences);
      // The actions are no values, so the text leaves them out.
      storage.write(PREFERENCES_STORAGE_KEY, JSON.stringify(get()));
    };
    return {
      ...parsePreferences(storage.read(PREFERENCES_STORAGE_KEY)),
      setPreference: (key, value) => change({ [key]: value, ...CHOSEN_FLAGS[key] }),
      resetPreferences: () => change({ ...DEFAULT_PREFERENCES, penSeen: get().penSeen }),
    };
  });

export const preferencesStore = createPreferencesStore(deviceStorage);

/** Apart from the store, which is made before anything can show a notice. */
export function reportDamagedPreferences(): void {
  const text = deviceStorage.read(PREFERENCES_STORAGE_KEY);
  if (text === null || !arePreferencesDamaged(text)) return;
  notify("Some stored settings could not be read; their defaults are used.", "warning");
  // Else every start would say so again until some setting is changed.
  deviceStorage.write(PREFERENCES_STORAGE_KEY, JSON.stringify(preferencesStore.getState()));
}
