/*
 * The dialog that exports an exploded view or a motion study as a video. The outer component
 * remembers the settings between openings, and the inner one holds the picked source as a string
 * with a `view:` or `study:` prefix. On each render that string is resolved against the current
 * document into a `VideoContent`, or null when there is nothing to play, which disables the
 * export. Confirming sends the content, resolution, frame rate, length and format to
 * `exportVideoFile`.
 */
import { useState, type ReactNode } from "react";

import { clamp } from "#foundation/basics/math/clamp.ts";
import { phaseCount } from "#foundation/model/explode/explode-view.ts";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { FormRow } from "#interface/kit/fields/form.tsx";
import { NumberField } from "#interface/kit/fields/number-field.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { notify } from "#store/notices.ts";
import { useSelected } from "#store/use-selected.ts";

import { explodeUiStore } from "../explode-ui-store.ts";
import { explodePlaybackStore } from "../playback/playback-store.ts";
import type { VideoFormat } from "../video/encode-video.ts";
import { exportVideoFile } from "../video/export-video.ts";
import {
  VIDEO_RESOLUTIONS,
  type ExplodeMotion,
  type VideoContent,
  type VideoResolution,
} from "../video/video-request.ts";

import { ExplodeExportDialog } from "./explode-export-dialog.tsx";
import { SegmentRow } from "./segment-row.tsx";

/**
 * `satisfies` checks the values against `ExplodeMotion` while `as const` keeps them as literals,
 * so the chosen value can go back into the choices without a cast.
 */
const MOTIONS = [
  { value: "explode", label: "Explode" },
  { value: "collapse", label: "Collapse" },
  { value: "explodeCollapse", label: "Both" },
  { value: "orbitExplode", label: "Orbit" },
] as const satisfies readonly { readonly value: ExplodeMotion; readonly label: string }[];
const FORMATS = [
  { value: "mp4", label: "MP4 (H.264)" },
  { value: "webm", label: "WebM (VP9)" },
] as const;
const SIZES = [
  { value: "720p", label: "720p" },
  { value: "1080p", label: "1080p" },
  { value: "4k", label: "4K" },
] as const;
/**
 * Values stay numbers, since the chosen one is used as `fps` directly; the label is made from it,
 * as in "30 fps".
 */
const RATES = [24, 30, 60].map((value) => ({ value, label: `${value} fps` }));
/**
 * Limits of the video length in seconds.
 */
const [SHORTEST, LONGEST] = [1, 600];

interface VideoChoices {
  readonly motion: ExplodeMotion;
  readonly format: VideoFormat;
  readonly size: VideoResolution;
  readonly fps: number;
  readonly seconds: number;
}
/**
 * Used for the first opening; afterwards the outer component's state takes over.
 */
const FIRST_CHOICES: VideoChoices = { motion: "explodeCollapse", format: "mp4", size: "1080p", fps: 30, seconds: 6 };

/** Keeps what was chosen for the next time. */
export function ExportVideoDialog(): ReactNode {
  const isOpen = useSelected(explodeUiStore, ({ videoDialogOpen }) => videoDialogOpen);
  const [choices, setChoices] = useState(FIRST_CHOICES);
  // Kept outside `OpenDialog`, which unmounts on closing. A change of one setting is laid over the
  // others, so `{ fps: 60 }` leaves format and length alone.
  return isOpen && <OpenDialog choices={choices} onChange={(part) => setChoices({ ...choices, ...part })} />;
}

/** The exploded view on the screen, or else the first thing that there is. */
function firstSource(): string {
  const { explodeViews, motionStudies } = documentStore.getState().assemblyDocument;
  const { viewId } = explodePlaybackStore.getState();
  // Falls back to the first view whether or not it has steps; one without phases can be
  // preselected, but not exported.
  const view = explodeViews.find(({ id }) => id === viewId) ?? explodeViews[0];
  // The prefix keeps a view and a study with the same id apart, and tells later which list to
  // search.
  if (view) return `view:${view.id}`;
  // Empty when the document has neither, which matches no source below.
  return motionStudies[0] ? `study:${motionStudies[0].id}` : "";
}

interface OpenDialogProps {
  readonly choices: VideoChoices;
  readonly onChange: (part: Partial<VideoChoices>) => void;
}

function OpenDialog({ choices, onChange }: OpenDialogProps): ReactNode {
  // Picked once on mounting; after that, the user's choice stands even if another view is shown.
  const [source, setSource] = useState(firstSource);
  const { explodeViews, motionStudies } = useSelected(documentStore, ({ assemblyDocument }) => assemblyDocument);
  const { motion, format, size, fps, seconds } = choices;
  // Compares whole prefixed strings, so at most one of `view` and `study` is found. If the source
  // is deleted while the dialog is open, neither is, and the export becomes disabled.
  const view = explodeViews.find(({ id }) => source === `view:${id}`);
  const study = motionStudies.find(({ id }) => source === `study:${id}`);
  // A study is exported as it is and ignores the explode motion. A view needs at least one phase:
  // with none, content is null although the view is still listed and its motion row still shown.
  const content: VideoContent | null = study
    ? { kind: "motion", study: study.id }
    : view && phaseCount(view) > 0
      ? { kind: motion, view: view.id }
      : null;

  const exportVideo = async (): Promise<boolean> => {
    // Answers false, the same as an export that wasn't saved; it also narrows the type for the
    // call below.
    if (!content) return false;
    const isSaved = await exportVideoFile({ content, ...VIDEO_RESOLUTIONS[size], fps, seconds, format });
    // Relies on there being two formats: whatever isn't mp4 is announced as WebM.
    if (isSaved) notify(`${format === "mp4" ? "MP4" : "WebM"} video exported.`);
    return isSaved;
  };
  return (
    <ExplodeExportDialog
      title="Export Video"
      kind="video"
      progressLabel="Exporting video"
      busyLabel="Exporting"
      disabled={!content}
      onExport={exportVideo}
      onClose={() => explodeUiStore.setState({ videoDialogOpen: false })}
    >
      <ChoiceRow
        label="What"
        name="Video source"
        options={[
          ...explodeViews.map(({ id, name }) => ({ value: `view:${id}`, label: `Exploded view: ${name || id}` })),
          ...motionStudies.map(({ id, name }) => ({ value: `study:${id}`, label: `Motion study: ${name || id}` })),
        ]}
        value={source}
        onChange={setSource}
      />
      {view && (
        <SegmentRow
          label="Motion"
          name="Explode motion"
          options={MOTIONS}
          value={motion}
          onChange={(value) => onChange({ motion: value })}
        />
      )}
      <SegmentRow
        label="Format"
        name="Video format"
        options={FORMATS}
        value={format}
        onChange={(value) => onChange({ format: value })}
      />
      <SegmentRow
        label="Size"
        name="Video resolution"
        options={SIZES}
        value={size}
        onChange={(value) => onChange({ size: value })}
      />
      <SegmentRow
        label="Frame rate"
        name="Frame rate"
        options={RATES}
        value={fps}
        onChange={(value) => onChange({ fps: value })}
      />
      <FormRow label="Length (s)">
        <NumberField
          aria-label="Video length in seconds"
          size={5}
          value={seconds}
          onCommit={(value) => onChange({ seconds: clamp(value, SHORTEST, LONGEST) })}
        />
      </FormRow>
    </ExplodeExportDialog>
  );
}
