/*
 * Shows the motion bar: the card with the study's controls and timeline and, if open, the
 * clearance card. The components take their data from the document, player, pose and check stores
 * and pass it to the option builders, whose callbacks write back to those stores. The player's
 * time is left to the timeline, so playing doesn't render the cards anew with every frame.
 */
import { useEffect, type ReactNode } from "react";

import { CardDock } from "#interface/tool-card/card-dock.tsx";
import { ToolCard } from "#interface/tool-card/tool-card.tsx";
import { poseStore } from "#store/assembly/live-pose.ts";
import { bodyNameResolver } from "#store/checks/body-name-resolver.ts";
import { documentStore } from "#store/document/document-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { closeMotionBar, closeMotionCheck, motionCheckStore } from "../motion-check-store.ts";
import { motionPlayerStore } from "../player.ts";
import { openFirstStudy } from "../study-actions.ts";

import { clearanceCardOptions } from "./clearance-card-options.ts";
import { motionCardOptions } from "./motion-card-options.ts";
import { MotionTimeline } from "./motion-timeline.tsx";

export function MotionDock(): ReactNode {
  // The open dock is mounted only while the bar is open, so a closed bar holds no other
  // subscriptions and opens no study.
  return useSelected(motionCheckStore, ({ barOpen }) => barOpen) && <OpenDock />;
}

function OpenDock(): ReactNode {
  const checkOpen = useSelected(motionCheckStore, (check) => check.checkOpen);
  return (
    <CardDock chrome="motion">
      {checkOpen && <ClearanceCard />}
      <MotionCard />
    </CardDock>
  );
}

function ClearanceCard(): ReactNode {
  // Takes the whole state, since the card shows nearly all of it, progress included.
  const check = useSelected(motionCheckStore, (state) => state);
  const assemblyDocument = useSelected(documentStore, (state) => state.assemblyDocument);
  const evaluation = useSelected(documentStore, (state) => state.evaluation);
  return (
    <ToolCard
      cardId="motion.check"
      chrome="motion"
      layout="flow"
      title="Clearance over motion"
      ariaLabel="Clearance over motion"
      about="Moves the joints through their range and finds the first contact."
      closeLabel="Close the clearance check"
      onClose={closeMotionCheck}
      options={clearanceCardOptions(check, assemblyDocument, bodyNameResolver(evaluation))}
    />
  );
}

function MotionCard(): ReactNode {
  const studies = useSelected(documentStore, ({ assemblyDocument }) => assemblyDocument.motionStudies);
  // Each field is selected by itself: taking the whole player state would bring in the time.
  const studyId = useSelected(motionPlayerStore, (player) => player.studyId);
  const playing = useSelected(motionPlayerStore, (player) => player.playing);
  const speed = useSelected(motionPlayerStore, (player) => player.speed);
  const loop = useSelected(motionPlayerStore, (player) => player.loop);
  const problem = useSelected(motionPlayerStore, (player) => player.problem);
  // Reduced to a boolean, so dragging a joint matters here only when the pose becomes empty or
  // stops being so.
  const hasPose = useSelected(poseStore, ({ values }) => Object.keys(values).length > 0);
  // The player may still hold the id of a deleted study; then nothing is found.
  const study = studies.find(({ id }) => id === studyId);
  const lacksStudy = !study && studies.length > 0;
  // Opens the first study when the player points at none, as after the open one is deleted. It
  // writes to a store, so it has to wait until rendering is done; with no studies left it does
  // nothing.
  useEffect(() => {
    if (lacksStudy) openFirstStudy();
  }, [lacksStudy]);
  return (
    <ToolCard
      cardId="motion"
      chrome="motion"
      layout="flow"
      title="Motion"
      ariaLabel="Motion study"
      about="Moves the joints over time. Scrub the timeline, play it, or pose a joint and record a key."
      closeLabel="Close the motion bar"
      onClose={closeMotionBar}
      options={motionCardOptions(studies, study, { playing, speed, loop, problem }, hasPose)}
    >
      {study && <MotionTimeline study={study} />}
    </ToolCard>
  );
}
