/*
 * Draws one row of the chat, choosing the form by the kind of the row. Commands go on to a single
 * step or, where a group is given, to the line that stands for several. Messages become articles,
 * approvals and ends of a session become short notes, and the rest become cards. The words for
 * states are looked up here, as rows carry bare state names.
 */
import CircleAlert from "lucide-react/icons/circle-alert";
import CircleCheck from "lucide-react/icons/circle-check";
import CircleSlash from "lucide-react/icons/circle-slash";
import CircleX from "lucide-react/icons/circle-x";
import Info from "lucide-react/icons/info";
import TriangleAlert from "lucide-react/icons/triangle-alert";
import { memo, type ReactNode } from "react";

import type { ApprovalState } from "#foundation/model/assistant/assistant-session.ts";
import type { Icon } from "#interface/ui-modules/icons.ts";

import { MarkdownText } from "../markdown/markdown-text.tsx";

import type { ChatRow, ChatRowOf } from "./chat-row.ts";
import type { CommandRow } from "./prepare-rows.ts";
import { StepGroup } from "./step-group.tsx";
import { StepRow, type StepContext } from "./step-row.tsx";

import "./chat-rows.css";

interface ChatRowViewProps extends StepContext {
  readonly row: ChatRow;
  /** The steps that the row stands for, where there are several. */
  readonly group: readonly CommandRow[] | undefined;
}

/**
 * The memo compares props by identity, which works because `buildChatRows` reuses unchanged rows.
 * What comes in through the context must therefore be replaced when it changes: a set altered in
 * place would leave the row as it was drawn.
 */
export const ChatRowView = memo(function ChatRowView({ row, group, ...context }: ChatRowViewProps): ReactNode {
  switch (row.kind) {
    case "command":
      return group ? <StepGroup steps={group} {...context} /> : <StepRow step={row} {...context} />;
    case "message":
      return <Message row={row} />;
    case "approval":
      return <ApprovalLine row={row} />;
    case "state":
      return <Note icon={TriangleAlert}>{lifecycleText(row)}</Note>;
    case "error":
      return (
        <EventCard heading={`Error · ${row.code}`} tone="error">
          {row.message}
        </EventCard>
      );
    case "fileChange":
      return (
        <EventCard heading="File change">
          <strong>{row.title}</strong>
          {`\n${row.detail}`}
        </EventCard>
      );
    case "reasoning":
      return <EventCard heading={`Reasoning summary${row.streaming ? " · streaming" : ""}`}>{row.summary}</EventCard>;
    case "usage":
      // `prepareRows` drops these rows already; the case completes the switch.
      return null;
    // no default
  }
});

function Message({ row: { role, text, streaming } }: { readonly row: ChatRowOf<"message"> }): ReactNode {
  if (role === "system") return <Note icon={Info}>{text}</Note>;
  // What the user typed is shown literally, while the assistant's text is read as Markdown.
  return (
    <article className="kor-chat-message" data-role={role}>
      <h3>
        {role === "user" ? "You" : "Assistant"}
        {streaming && " · writing"}
      </h3>
      <div className="kor-chat-text">{role === "user" ? text : <MarkdownText text={text} />}</div>
    </article>
  );
}

interface NoteProps {
  readonly icon: Icon;
  readonly children: ReactNode;
}

/**
 * The icon is renamed because JSX takes a tag in lower case for an HTML element.
 */
const Note = ({ icon: Glyph, children }: NoteProps): ReactNode => (
  <p className="kor-chat-note">
    <Glyph size={14} />
    <span>{children}</span>
  </p>
);

interface EventCardProps {
  readonly heading: string;
  readonly tone?: "error";
  readonly children: ReactNode;
}

const EventCard = ({ heading, tone, children }: EventCardProps): ReactNode => (
  <article className="kor-chat-event" data-tone={tone}>
    <h3>{heading}</h3>
    <p>{children}</p>
  </article>
);

/**
 * The record type demands an entry for each approval state, so a new state fails the type check
 * until it has words here.
 */
const APPROVALS: Readonly<Record<ApprovalState, readonly [icon: Icon, status: string]>> = {
  pending: [CircleAlert, "Waiting for your answer below"],
  approved: [CircleCheck, "Approved"],
  denied: [CircleX, "Denied"],
  expired: [CircleSlash, "No answer, not done"],
};

function ApprovalLine({ row: { state, title } }: { readonly row: ChatRowOf<"approval"> }): ReactNode {
  const [Glyph, status] = APPROVALS[state];
  return (
    <p className="kor-chat-note" data-state-tone={state === "pending" ? "warning" : undefined}>
      <Glyph size={14} />
      <span>
        <strong>{status}:</strong> {title}
      </span>
    </p>
  );
}

const ENDS: ReadonlyMap<string, string> = new Map([
  ["interrupted", "Stopped"],
  ["failed", "The agent CLI stopped with an error"],
  ["stopped", "Session closed"],
]);

/**
 * A state without an entry shows its own name. For "stopped" with the detail "a\nb\nc\n" the
 * result is "Session closed: b c"; without trimming, the last line break would count as an empty
 * line and push out "b".
 */
function lifecycleText({ state, detail }: ChatRowOf<"state">): string {
  const end = ENDS.get(state) ?? state;
  // What a program printed last says most about why it ended.
  return detail === undefined ? `${end}.` : `${end}: ${detail.trimEnd().split("\n").slice(-2).join(" ")}`;
}
