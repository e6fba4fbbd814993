/*
 * Shows up to two cards in a dock: one whose slider spreads all the parts, and one that plays the
 * shown exploded view. State comes from stores rather than props: the UI store says what is open,
 * the playback store holds the spread and the id of the shown view, and the document holds the
 * views. The slider writes its amount straight to the playback store. Both cards can be up
 * together, and with neither the dock renders nothing.
 */
import type { ReactNode } from "react";

import { phaseCount, type ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { Slider } from "#interface/kit/fields/slider.tsx";
import { CardDock, CardTimeline } from "#interface/tool-card/card-dock.tsx";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { isExplodePanelOpen } from "../explode-panel-slice.ts";
import { closeExplodeBar, explodeUiStore } from "../explode-ui-store.ts";
import { explodePlaybackStore, setAutoExplode } from "../playback/playback-store.ts";

import { explodeCardOptions } from "./explode-card-options.ts";
import { ExplodeTimeline } from "./explode-timeline.tsx";

/** The slider that spreads all parts, and the player of the shown view. */
export function ExplodeDock(): ReactNode {
  const { sliderOpen, barOpen } = useSelected(explodeUiStore, (state) => state);
  const isPanelOpen = useSelected(documentStore, isExplodePanelOpen);
  const views = useSelected(documentStore, ({ assemblyDocument }) => assemblyDocument.explodeViews);
  const viewId = useSelected(explodePlaybackStore, (player) => player.viewId);
  const view = views.find(({ id }) => id === viewId);
  // An id whose view is gone from the document finds nothing, so the player goes away with its
  // view. The phase count matters too: the timeline divides by it to place its ticks, and a view
  // with 0 phases would give NaN.
  const isPlayable = (isPanelOpen || barOpen) && view !== undefined && phaseCount(view) > 0;
  if (!sliderOpen && !isPlayable) return null;
  return (
    <CardDock chrome="explode">
      {sliderOpen && <SpreadCard />}
      {isPlayable && <PlaybackCard views={views} view={view} />}
    </CardDock>
  );
}

function closeSlider(): void {
  // A view that is shown isn't the slider's to put away.
  if (explodePlaybackStore.getState().autoAmount > 0) setAutoExplode(0);
  // Runs whether or not a spread was reset, so the card also closes while a view is shown.
  explodeUiStore.setState({ sliderOpen: false });
}

function SpreadCard(): ReactNode {
  // The store holds a fraction and the slider percent: 0.254 shows as 25, and choosing 25 writes
  // back 0.25.
  const amount = useSelected(explodePlaybackStore, ({ autoAmount }) => Math.round(100 * autoAmount));
  return (
    <ToolCard
      cardId="explode.auto"
      card="explode-auto"
      chrome="explode"
      layout="flow"
      title="Explode"
      ariaLabel="Explode"
      about="Pulls every part apart from the centre; sub-assemblies first, screws along their axes."
      closeLabel="Close Explode and reassemble"
      onClose={closeSlider}
      options={[]}
    >
      <CardTimeline>
        <Slider
          aria-label="Explode amount"
          value={amount}
          valueText={`${amount} %`}
          onValueChange={(percent) => setAutoExplode(percent / 100)}
        />
        <span>{amount} %</span>
      </CardTimeline>
    </ToolCard>
  );
}

interface PlaybackCardProps {
  readonly views: readonly ExplodeView[];
  readonly view: ExplodeView;
}

function PlaybackCard({ views, view }: PlaybackCardProps): ReactNode {
  // The position is left out here because it changes throughout playback; the timeline reads it
  // for itself.
  const playing = useSelected(explodePlaybackStore, (player) => player.playing);
  const secondsPerStep = useSelected(explodePlaybackStore, (player) => player.secondsPerStep);
  return (
    <ToolCard
      cardId="explode"
      card="explode"
      chrome="explode"
      layout="flow"
      title="Explode"
      ariaLabel="Exploded view playback"
      about="Scrub the timeline or play it; select a step in the panel to edit it."
      closeLabel="Close the exploded view"
      onClose={closeExplodeBar}
      options={explodeCardOptions(views, view, { playing, secondsPerStep })}
    >
      <ExplodeTimeline view={view} />
    </ToolCard>
  );
}
