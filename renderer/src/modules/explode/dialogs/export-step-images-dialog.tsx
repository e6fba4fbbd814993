/*
 * The dialog that saves a view's steps as a zip of images. The outer component stays mounted and
 * holds the size and background, while the inner one exists just while the dialog is open and
 * holds the picked view. Confirming passes the view, the pixel size and the background to
 * `exportStepImagesZip`.
 */
import { useState, type ReactNode } from "react";

import type { RenderBackground } from "#foundation/viewing/raster/colours.ts";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { explodeUiStore } from "../explode-ui-store.ts";
import { explodePlaybackStore } from "../playback/playback-store.ts";
import { exportStepImagesZip } from "../video/export-step-images.ts";
import { VIDEO_RESOLUTIONS, type VideoResolution } from "../video/video-request.ts";

import { ExplodeExportDialog } from "./explode-export-dialog.tsx";
import { SegmentRow } from "./segment-row.tsx";

const SIZES = [
  { value: "720p", label: "1280 × 720" },
  { value: "1080p", label: "1920 × 1080" },
  { value: "4k", label: "3840 × 2160" },
] as const;
const BACKGROUNDS = [
  { value: "light", label: "Light" },
  { value: "dark", label: "Dark" },
  { value: "transparent", label: "Transparent" },
] as const;

/**
 * What outlives a closed dialog; the picked view is left out, so it is chosen afresh at each
 * opening.
 */
interface ImageChoices {
  readonly size: VideoResolution;
  readonly background: RenderBackground;
}

/** Keeps what was chosen for the next time. */
export function ExportStepImagesDialog(): ReactNode {
  const isOpen = useSelected(explodeUiStore, ({ imagesDialogOpen }) => imagesDialogOpen);
  const [choices, setChoices] = useState<ImageChoices>({ size: "1080p", background: "light" });
  // Merges a partial change into the rest: from 1080p and light, `{ size: "4k" }` gives 4k and
  // light. The state has to live here, because closing unmounts `OpenDialog` and drops its own
  // state.
  return isOpen && <OpenDialog choices={choices} onChange={(part) => setChoices({ ...choices, ...part })} />;
}

/** The one on the screen, or else the first that has steps. */
function firstView(): string {
  const { explodeViews } = documentStore.getState().assemblyDocument;
  const { viewId } = explodePlaybackStore.getState();
  // The view on the screen wins even if it has no steps; the search for steps applies when that id
  // matches no view.
  const view = explodeViews.find(({ id }) => id === viewId) ?? explodeViews.find(({ steps }) => steps.length > 0);
  // An empty string stands for no view, and the dialog disables its export on it.
  return view?.id ?? "";
}

interface OpenDialogProps {
  readonly choices: ImageChoices;
  readonly onChange: (part: Partial<ImageChoices>) => void;
}

function OpenDialog({ choices: { size, background }, onChange }: OpenDialogProps): ReactNode {
  // Passes the function itself, so React calls it once on mounting. Showing another view later
  // doesn't change the pick.
  const [view, setView] = useState(firstView);
  // Subscribed, unlike the first pick, so names and step counts in the list follow the document.
  const views = useSelected(documentStore, ({ assemblyDocument }) => assemblyDocument.explodeViews);
  const exportImages = async (): Promise<boolean> => {
    // The size key is looked up and its fields are spread into the request, so the exporter gets
    // the resolution's values and not "1080p".
    const isSaved = await exportStepImagesZip({ view, ...VIDEO_RESOLUTIONS[size], background });
    // The notice depends on the answer, so an export that reports false stays without a success
    // message.
    if (isSaved) notify("Step images exported.");
    return isSaved;
  };
  return (
    <ExplodeExportDialog
      title="Export Step Images"
      kind="images"
      progressLabel="Rendering step images"
      busyLabel="Rendering"
      disabled={view === ""}
      onExport={exportImages}
      onClose={() => explodeUiStore.setState({ imagesDialogOpen: false })}
    >
      <ChoiceRow
        label="View"
        name="Exploded view"
        options={views.map(({ id, name, steps }) => ({ value: id, label: `${name || id} (${steps.length} steps)` }))}
        value={view}
        onChange={setView}
      />
      <SegmentRow
        label="Size"
        name="Image size"
        options={SIZES}
        value={size}
        onChange={(value) => onChange({ size: value })}
      />
      <SegmentRow
        label="Background"
        name="Image background"
        options={BACKGROUNDS}
        value={background}
        onChange={(value) => onChange({ background: value })}
      />
    </ExplodeExportDialog>
  );
}
