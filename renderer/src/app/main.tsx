/*
 * Starts the window's services and then renders the title bar, the app and the update toast into
 * `#ov-root`. Services come first, so that the components find the stores set up when they first
 * render.
 */
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";

import "#interface/theme.css";
import { TitleBar } from "#interface/shell-ui/title-bar.tsx";
import { subscribeUpdates } from "#interface/shell-ui/updates/update-store.ts";
import { UpdateToast } from "#interface/shell-ui/updates/update-toast.tsx";

import { AppRoot } from "./app-root.tsx";
import { startWindow } from "./start-window.ts";

startWindow();
const mountPoint = document.getElementById("ov-root");
if (!mountPoint) throw new Error("Missing #ov-root mount point");
// Outside the components, since strict mode runs their effects twice during development.
subscribeUpdates();
createRoot(mountPoint).render(
  <StrictMode>
    <TitleBar />
    <AppRoot />
    <UpdateToast />
  </StrictMode>,
);
