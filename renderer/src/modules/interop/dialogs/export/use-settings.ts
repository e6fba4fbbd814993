import { useState } from "react";

/** A dialog's own copy of its settings, and the properties of a control for one of them. */
export function useSettings<Settings extends object>(initial: () => Settings) {
  const [settings, setSettings] = useState(initial);
  const control = <Key extends keyof Settings>(key: Key) => ({
    value: settings[key],
    onChange: (value: Settings[Key]) => setSettings((before) => ({ ...before, [key]: value })),
  });
  return [settings, control] as const;
}
