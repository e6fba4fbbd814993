/*
 * Lays out the chat: a bar to continue an interrupted turn, the conversation or its empty state,
 * the approval bar and the composer. The rows come from one hook and are passed down, so the
 * timeline, the approvals and the error given to the composer rest on the same list. Sending a
 * message raises a counter here, which the timeline receives as a request to show its end.
 */
import { useMemo, useState, type ReactNode } from "react";

import { toggleId } from "#foundation/basics/values/toggle-item.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantActions } from "../runtime/assistant-actions.ts";
import { assistantStore } from "../runtime/assistant-store.ts";

import { ApprovalBar } from "./bars/approval-bar.tsx";
import { Composer } from "./composer/composer.tsx";
import type { UnsentPrompt } from "./composer/unsent-prompt.ts";
import { EmptyChat } from "./empty-chat.tsx";
import { ChatRowView } from "./rows/chat-row-view.tsx";
import type { ChatRow } from "./rows/chat-row.ts";
import { prepareRows } from "./rows/prepare-rows.ts";
import { ConversationTimeline } from "./timeline/conversation-timeline.tsx";
import { useActiveSession } from "./use-active-session.ts";
import { useChatRows } from "./use-chat-rows.ts";

export function ChatArea({ unsent }: { readonly unsent: UnsentPrompt }): ReactNode {
  const session = useActiveSession();
  const rows = useChatRows();
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const hasLive = useSelected(assistantStore, ({ live }) => live.length > 0);
  // A counter rather than a flag, so that two messages in a row still change the prop twice.
  const [sent, setSent] = useState(0);
  // The offer to continue waits until nothing is running or live, since a session can be marked
  // interrupted while its turn still runs. The problem is likewise held back while busy.
  return (
    <section className="kor-chat-area" aria-label={session?.name ?? "New session"}>
      {!isBusy && !hasLive && session?.state === "interrupted" && (
        <div className="kor-chat-bar">
          <span>The last turn did not finish.</span>
          <Button size="small" onClick={() => assistantActions.continueTurn()}>
            Continue
          </Button>
        </div>
      )}
      {rows.length === 0 ? <EmptyChat /> : <Conversation rows={rows} isBusy={isBusy} sent={sent} />}
      <ApprovalBar rows={rows} />
      <Composer
        unsent={unsent}
        problem={isBusy ? undefined : problemOf(rows)}
        onSend={() => setSent((count) => count + 1)}
      />
    </section>
  );
}

/** What went wrong last, and may go better now. */
function problemOf(rows: readonly ChatRow[]): string | undefined {
  // The latest recoverable error wins, even when other rows follow it. The second check of the
  // kind is there for the type, which the search doesn't narrow.
  const error = rows.findLast((row) => row.kind === "error" && row.recoverable);
  return error?.kind === "error" ? error.message : undefined;
}

interface ConversationProps {
  readonly rows: readonly ChatRow[];
  readonly isBusy: boolean;
  /** How many messages the user has sent, each of which they want to see. */
  readonly sent: number;
}

function Conversation({ rows, isBusy, sent }: ConversationProps): ReactNode {
  const images = useSelected(assistantStore, (state) => state.images);
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(() => new Set());
  // Kept in state so that rows get the same function on each render. It works from the current
  // keys, not from those of the first render, and builds a new set so that React sees a change.
  const [toggle] = useState(() => (key: string) => setExpanded((keys) => new Set(toggleId([...keys], key))));
  // Expanding a row leaves `rows` as it was, so the preparation isn't repeated for it.
  const { shown, groups } = useMemo(() => prepareRows(rows), [rows]);
  return (
    <ConversationTimeline
      rows={shown}
      busy={isBusy}
      endRequests={sent}
      renderRow={(row) => (
        <ChatRowView row={row} group={groups.get(row.id)} images={images} expanded={expanded} onToggle={toggle} />
      )}
    />
  );
}
