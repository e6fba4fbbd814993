import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { oneOf } from "#foundation/viewing/preferences/stored-values.ts";
import { deviceStorage, type DeviceStorage } from "#store/device-storage.ts";
import { createStore, type Store } from "#store/observable.ts";

const STORAGE_KEY = "orvk.korvath.sketchPreferences";

/** How the user likes to draw, on this device. */
export type SketchPreferences = ReturnType<typeof readSketchPreferences>;

interface SketchPreferenceActions {
  setCircleDimension(this: void, circleDimension: SketchPreferences["circleDimension"]): void;
  setPenLineType(this: void, penLineType: SketchPreferences["penLineType"]): void;
}

function readSketchPreferences(storage: DeviceStorage) {
  const stored = storedRecord(storage.read(STORAGE_KEY));
  return {
    /** What the size typed for a circle means. */
    circleDimension: oneOf(stored.circleDimension, ["diameter", "radius"], "diameter"),
    /** What a stroke of the pen becomes; "auto" goes by its shape. */
    penLineType: oneOf(stored.penLineType, ["auto", "line", "arc"], "auto"),
  } as const;
}

function storedRecord(text: string | null): Readonly<Record<string, unknown>> {
  try {
    const stored: unknown = JSON.parse(text ?? "null");
    return fieldsOf(stored);
  } catch {
    return {};
  }
}

export const createSketchPreferencesStore = (
  storage: DeviceStorage,
): Store<SketchPreferences & SketchPreferenceActions> =>
  createStore((set, get) => {
    const change = (preferences: Partial<SketchPreferences>): void => {
      set(preferences);
      // The actions are no values, so the text leaves them out.
      storage.write(STORAGE_KEY, JSON.stringify(get()));
    };
    return {
      ...readSketchPreferences(storage),
      setCircleDimension: (circleDimension) => change({ circleDimension }),
      setPenLineType: (penLineType) => change({ penLineType }),
    };
  });

export const sketchPreferencesStore = createSketchPreferencesStore(deviceStorage);
