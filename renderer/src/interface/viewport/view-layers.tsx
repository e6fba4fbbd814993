import type { ReactNode } from "react";

import { documentStore } from "#store/document/document-store.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { uiStore } from "../shell-ui/ui-store.ts";

import { ViewCube } from "./view-cube.tsx";
import type { ViewSession } from "./view-session.ts";

/** What lies over the picture; it follows every new one. */
export function ViewLayers({ session }: { readonly session: ViewSession }): ReactNode {
  useSelected(session.frames, ({ count }) => count);
  const keepZUp = useSelected(preferencesStore, (preferences) => preferences.keepZUp);
  const projection = useSelected(preferencesStore, (preferences) => preferences.projection);
  return (
    <ViewCube
      pose={session.camera.pose}
      keepZUp={keepZUp}
      projection={projection}
      onView={(view) => documentStore.getState().requestCamera(view)}
      onDirection={(direction) => session.obey({ kind: "direction", direction })}
      onOrbit={(dx, dy) => {
        session.camera.beginOrbit(null);
        session.camera.orbit(dx, dy);
        session.camera.endOrbit();
      }}
      onHome={() => session.obey({ kind: "home" })}
      onFit={() => session.obey({ kind: "fitAll" })}
      onRoll={(degrees) => session.obey({ kind: "roll", degrees })}
      onProjection={(mode) => preferencesStore.getState().setPreference("projection", mode)}
      onSaveView={() => uiStore.getState().saveCurrentView()}
    />
  );
}
