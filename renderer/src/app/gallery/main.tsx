/*
 * Opens the gallery as its own page, applying the stored preferences before the first render.
 */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";

import { followPreferences } from "../follow-preferences.ts";

import { Gallery } from "./gallery.tsx";

followPreferences();
createRoot(document.getElementById("ov-root") ?? document.body).render(
  <StrictMode>
    <Gallery />
  </StrictMode>,
);
