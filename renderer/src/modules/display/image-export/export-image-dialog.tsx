/*
 * Shows the dialog that renders the 3D view to a PNG, in one of two modes: a plain export, or a
 * capture with a clean scene and depth of field. The outer component decides whether the dialog
 * exists, and the inner one holds the choices while it is open. On export these go to exportImage,
 * which works out the size, renders, hands the bytes over for saving and tells the user if a file
 * was written.
 */
import { useState, type ReactNode } from "react";

import type { ImageExportSettings } from "#foundation/viewing/preferences/image-export-settings.ts";
import { Checkbox } from "#interface/kit/choices/checkbox.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { FormRow } from "#interface/kit/fields/form.tsx";
import { NumberField } from "#interface/kit/fields/number-field.tsx";
import { ExportDialogFrame } from "#interface/model-export/export-dialog-frame.tsx";
import { saveExport, type FileType } from "#interface/model-export/save-export.ts";
import { viewDialogStore } from "#interface/shell-ui/view-dialogs.ts";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { useSelected } from "#store/use-selected.ts";
import { liveViewportSize, renderViewPng } from "#view/capture/view-capture.ts";
import { environmentStore } from "#view/scene/surroundings/environment-store.ts";

import { imageFileName } from "./image-file-name.ts";
import { IMAGE_SIZE_PRESETS, resolveImageSize, sizePresetOf, withSizePreset } from "./image-size.ts";

const PNG_FILE: FileType = { label: "PNG image", extensions: ["png"], mediaType: "image/png" };
/**
 * Spread into both number fields, so width and height share the same range and message.
 */
const PIXELS = { min: 16, max: 8192, precision: 0, size: 5, invalidMessage: "From 16 to 8192." } as const;
/**
 * Stands in for the size of the view while there is no live viewport.
 */
const NO_VIEW = { width: 1280, height: 720 };

interface PictureOptions {
  readonly settings: ImageExportSettings;
  readonly edges: boolean;
  /** A clean picture, with the depth of field of the environment. */
  readonly isCapture: boolean;
}

/** Answers whether a file was saved. */
async function exportImage({ settings, edges, isCapture }: PictureOptions): Promise<boolean> {
  // A capture starts with the grid switched off, so storing its settings would change what the
  // next export begins with.
  if (!isCapture) preferencesStore.getState().setPreference("imageExport", settings);
  // Worked out anew at the time of export, so a view resized since the dialog was last drawn
  // counts with its present size.
  const size = resolveImageSize(settings, liveViewportSize() ?? NO_VIEW);
  const { transparent, grid } = settings;
  const { dof } = environmentStore.getState();
  // The time is taken before rendering starts, so the name tells when the picture was asked for.
  const name = imageFileName(documentStore.getState().projectName, new Date());
  // Answers with the size of the picture along with its data, and the notice below quotes that
  // size rather than the one requested.
  const { png, width, height } = await renderViewPng({
    ...size,
    transparent,
    grid,
    edges,
    // Whoever has just painted a face still has it selected.
    scene: isCapture ? { selection: [] } : undefined,
    dof: isCapture && dof.enabled ? dof : undefined,
  });
  // Rendering has finished by now. If nothing was saved, the false goes back to the dialog frame
  // and no notice appears.
  const isSaved = await saveExport(new Uint8Array(await png.arrayBuffer()), name, PNG_FILE);
  if (isSaved) notify(`Image ${isCapture ? "captured" : "exported"} (${width} × ${height} px)`);
  return isSaved;
}

export function ExportImageDialog(): ReactNode {
  const isOpen = useSelected(viewDialogStore, (dialogs) => dialogs.exportImageOpen);
  const isCapture = useSelected(viewDialogStore, (dialogs) => dialogs.captureMode);
  // The key differs between the modes, so a change of mode mounts a new dialog and its initial
  // state is read afresh. Closing unmounts it, which discards choices that were not exported.
  return isOpen && <OpenDialog key={String(isCapture)} isCapture={isCapture} />;
}

function OpenDialog({ isCapture }: Pick<PictureOptions, "isCapture">): ReactNode {
  // Runs once per mount. A capture takes size and transparency from the preferences like an export
  // does, but begins without the grid.
  const [settings, setSettings] = useState<ImageExportSettings>(() => {
    const { imageExport } = preferencesStore.getState();
    return isCapture ? { ...imageExport, grid: false } : imageExport;
  });
  // An export begins with the edges as the view shows them, a capture without. The checkbox then
  // goes its own way and leaves the view unchanged.
  const [edges, setEdges] = useState(() => !isCapture && documentStore.getState().viewState.edgesVisible);
  const change = (part: Partial<ImageExportSettings>): void => setSettings({ ...settings, ...part });
  // For a "view" size this follows the viewport at each render of the dialog; for "custom" it is
  // just the width and height in the settings.
  const { width, height } = resolveImageSize(settings, liveViewportSize() ?? NO_VIEW);
  const { transparent, grid } = settings;
  // Width and height can be typed in only for the custom size; the others show the resolved pixels
  // as text.
  return (
    <ExportDialogFrame
      title={isCapture ? "Capture image" : "Export image"}
      exportLabel="Export PNG"
      busyLabel="Rendering"
      staysWhileBusy
      onExport={() => exportImage({ settings, edges, isCapture })}
      onClose={() => viewDialogStore.getState().setExportImageOpen(false)}
    >
      <ChoiceRow
        label="Size"
        name="Image size"
        options={IMAGE_SIZE_PRESETS}
        value={sizePresetOf(settings)}
        onChange={(value) => setSettings(withSizePreset(settings, value))}
      />
      <FormRow label="Pixels">
        {settings.size === "custom" ? (
          <>
            <NumberField
              {...PIXELS}
              aria-label="Width in pixels"
              value={width}
              onCommit={(value) => change({ width: value })}
            />
            ×
            <NumberField
              {...PIXELS}
              aria-label="Height in pixels"
              unit="px"
              value={height}
              onCommit={(value) => change({ height: value })}
            />
          </>
        ) : (
          `${width} × ${height} px`
        )}
      </FormRow>
      <Checkbox
        label="Transparent background"
        checked={transparent}
        onChange={() => change({ transparent: !transparent })}
      />
      <Checkbox label="Body edges" checked={edges} onChange={() => setEdges(!edges)} />
      <Checkbox label="Include grid and axes" checked={grid} onChange={() => change({ grid: !grid })} />
    </ExportDialogFrame>
  );
}
