/*
 * Shows Home as a modal dialog for starting, opening and recovering projects while uiStore has
 * homeOpen set. The outer component follows just that flag, and the inner one is mounted anew at
 * each opening. Its buttons call projectFileStore, whose busy message and load error come back
 * through subscriptions. Closing only clears the flag, which unmounts the dialog.
 */
import FolderOpen from "lucide-react/icons/folder-open";
import Plus from "lucide-react/icons/plus";
import X from "lucide-react/icons/x";
import { useId, useLayoutEffect, useRef, type ReactNode } from "react";

import { Button } from "#interface/kit/buttons/button.tsx";
import { IconButton } from "#interface/kit/buttons/icon-button.tsx";
import { trapTab, useFocusReturn } from "#interface/kit/focus.ts";
import { useEscapeHandler } from "#interface/kit/layers/escape-chain.ts";
import { Tooltip } from "#interface/kit/layers/tooltip.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { projectFileStore } from "#interface/project-file/project-file-store.ts";
import { useSelected } from "#store/use-selected.ts";

import { BrandMark } from "../brand-mark.tsx";
import { PreviewBadge } from "../preview-badge.tsx";
import { uiStore } from "../ui-store.ts";

import { ProjectsList } from "./projects/projects-list.tsx";
import { RecoveryCard } from "./recovery-card.tsx";
import { TemplateList } from "./templates/template-list.tsx";

import "./home-screen.css";

/**
 * Looks the store up at the time of the call, so the same function serves the close button and the
 * Escape key.
 */
const close = (): void => uiStore.getState().setHomeOpen(false);

/** Dialogs come after Home in the Escape chain, but one that lies over it is the innermost thing. */
function closeUnlessCovered(): boolean {
  // Home is aria-modal too, so it has to be excluded by its data-home-screen attribute; otherwise
  // it would find itself and Escape would never close it. False means that another modal element
  // was found and Home stayed open.
  if (document.querySelector("[aria-modal=true]:not([data-home-screen])")) return false;
  close();
  return true;
}

/** Where work starts. It lies over the whole workbench. */
export function HomeScreen(): ReactNode {
  // The hooks of OpenHome run only while Home is open, and unmounting it runs their cleanup.
  return useSelected(uiStore, (state) => state.homeOpen) && <OpenHome />;
}

function OpenHome(): ReactNode {
  const home = useRef<HTMLDivElement>(null);
  const newProject = useRef<HTMLButtonElement>(null);
  const titleId = useId();
  // Null means that no work is running. The status element around the message stays in the page
  // even then, because screen readers announce text that appears in an existing live region more
  // reliably than a region that arrives with its text. TemplateList is told of the same state
  // through isBusy.
  const busyMessage = useSelected(projectFileStore, (state) => state.busyMessage);
  const loadError = useSelected(projectFileStore, (state) => state.loadError);
  // These are taken once per render without a subscription, since only the two messages have to
  // redraw Home.
  const { requestNew, requestOpen } = projectFileStore.getState();
  useEscapeHandler("menu", closeUnlessCovered);
  useFocusReturn(home);
  // A layout effect runs before the browser paints, so the New project button has the focus from
  // the first frame. The empty dependency list keeps this to mounting; without it, every new busy
  // message would pull the focus back to the button.
  useLayoutEffect(() => newProject.current?.focus(), []);
  return (
    // oxlint-disable-next-line jsx-a11y/no-noninteractive-element-interactions -- keeps Tab inside
    <div
      ref={home}
      className="kor-home"
      role="dialog"
      aria-modal
      aria-labelledby={titleId}
      tabIndex={-1}
      data-chrome="home"
      data-home-screen=""
      onKeyDown={trapTab}
    >
      <div className="kor-home-header">
        <BrandMark size={28} />
        <h2 id={titleId}>Orvane:CAD Korvath</h2>
        <PreviewBadge />
        <div className="kor-home-busy" role="status">
          {busyMessage !== null && (
            <>
              <DelayedSpinner size="small" />
              <span className="ov-truncate">{busyMessage}</span>
            </>
          )}
        </div>
        <IconButton
          icon={X}
          label="Close Home and return to the model (Esc)"
          tip="Return to the model (Esc)"
          onClick={close}
        />
      </div>
      <section data-tooltip-side="top">
        <h2>Start</h2>
        <Tooltip content="New project (Ctrl+N)" pointerOnly contents>
          <Button
            ref={newProject}
            variant="primary"
            size="large"
            icon={<Plus size={15} />}
            data-home-autofocus=""
            onClick={() => void requestNew()}
          >
            New project
          </Button>
        </Tooltip>
        <Tooltip content="Open a project (Ctrl+O)" contents>
          <Button size="large" icon={<FolderOpen size={15} />} onClick={() => void requestOpen()}>
            Open…
          </Button>
        </Tooltip>
      </section>
      <div className="kor-home-main">
        {loadError !== null && <Callout>{loadError}</Callout>}
        <RecoveryCard />
        <TemplateList isBusy={busyMessage !== null} />
        <ProjectsList />
      </div>
    </div>
  );
}
