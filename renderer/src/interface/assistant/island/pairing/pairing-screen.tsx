/*
 * Leads the user from no bridge to a paired one. `useBridgeSearch` decides what is shown: the
 * setup prompt and a button to look again until the bridge answers, then the form for the code.
 * The form hands the code to `bridge.pair` and passes the result to `setAssistantBridge`. Its
 * errors go up to `PairingScreen`, which shows them below.
 */
import Check from "lucide-react/icons/check";
import Copy from "lucide-react/icons/copy";
import { useState, type ReactNode } from "react";

import { errorText } from "#foundation/basics/text/error-text.ts";
import type { AssistantBridgeClient } from "#interface/host/assistant-bridge.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { TextField } from "#interface/kit/fields/field.tsx";
import { Callout } from "#interface/kit/status/callout.tsx";
import { DelayedSpinner } from "#interface/kit/status/spinner.tsx";
import { useTimer } from "#interface/kit/use-timer.ts";

import { setAssistantBridge } from "../../runtime/install-runtime.ts";

import { BRIDGE_COMMAND, bridgeFileAddress, bridgeSetupPrompt } from "./bridge-setup-prompt.ts";
import { useBridgeSearch, type BridgeSearch } from "./use-bridge-search.ts";

import "./pairing-screen.css";

interface PairingScreenProps {
  readonly bridge: AssistantBridgeClient;
  /**
   * When empty, a general explanation of the bridge is shown instead.
   */
  readonly reason: string;
}

/**
 * Compared with the code after its whitespace is taken out: `1234 567` counts as seven and keeps
 * Connect disabled.
 */
const CODE_LENGTH = 8;
const COPIED_MS = 1600;

const searchText = (search: BridgeSearch, url: string): string => {
  if (search === "found") return "The assistant bridge is running on this computer.";
  // The text for a missing bridge promises further looks because the search goes on in that state
  // too.
  return search === "looking"
    ? `Looking for the assistant bridge at ${url}…`
    : `No assistant bridge answers at ${url} yet. Looking again every few seconds.`;
};

/** A browser can't start agents: it pairs with a program on the same computer that does. */
export function PairingScreen({ bridge, reason }: PairingScreenProps): ReactNode {
  const { search, lookAgain } = useBridgeSearch(bridge);
  // Held here rather than in the form, which sets it through `onError` and clears it with null.
  const [error, setError] = useState<string | null>(null);
  return (
    <section className="kor-chat-pairing" aria-label="Connect the assistant">
      <strong>Use your own agent CLI from the web app</strong>
      <p>
        {reason ||
          "The browser cannot start programs. A small bridge on your computer runs your Claude Code, Codex or OpenCode for this page."}
      </p>
      <p className="kor-chat-search" role="status">
        {search !== "found" && <DelayedSpinner size="small" label="Looking" />}
        <span>{searchText(search, bridge.url)}</span>
      </p>
      {search === "found" ? (
        <PairingForm bridge={bridge} onError={setError} />
      ) : (
        <>
          <SetupPrompt />
          <p>
            Or run it yourself: <code>{BRIDGE_COMMAND}</code>. With the desktop app: View › Assistant for the web app.
          </p>
          <div>
            <Button onClick={lookAgain}>Look again</Button>
          </div>
        </>
      )}
      {error !== null && <Callout>{error}</Callout>}
    </section>
  );
}

interface PairingFormProps {
  readonly bridge: AssistantBridgeClient;
  readonly onError: (error: string | null) => void;
}

function PairingForm({ bridge, onError }: PairingFormProps): ReactNode {
  const [code, setCode] = useState("");
  const [isPairing, setIsPairing] = useState(false);
  // Clears the former error before it asks, so an old message doesn't stand beside a new attempt.
  // The button stays disabled meanwhile, which keeps a second attempt from starting.
  const pair = async (): Promise<void> => {
    setIsPairing(true);
    onError(null);
    try {
      setAssistantBridge(await bridge.pair(code));
    } catch (error) {
      // The typed code is left in the field, so that a wrong digit can be corrected without typing
      // the rest again.
      onError(errorText(error));
    }
    // Reached after success and failure alike, since the catch lets nothing through unless it
    // throws itself.
    setIsPairing(false);
  };
  return (
    <form
      onSubmit={(event) => {
        // Without this the browser would submit the form itself and load the page anew.
        event.preventDefault();
        void pair();
      }}
    >
      <TextField
        aria-label="Pairing code"
        placeholder="Pairing code (8 digits)"
        inputMode="numeric"
        value={code}
        onChange={({ currentTarget }) => setCode(currentTarget.value)}
      />
      <Button type="submit" variant="primary" disabled={isPairing || code.replaceAll(/\s/g, "").length < CODE_LENGTH}>
        Connect
      </Button>
    </form>
  );
}

function SetupPrompt(): ReactNode {
  const [isCopied, setIsCopied] = useState(false);
  const timer = useTimer();
  // The address follows the page's base URI, so the prompt names the place this page was served
  // from.
  const prompt = bridgeSetupPrompt(bridgeFileAddress());
  // Says "Copied" only once the clipboard has taken the text. If the browser refuses, the click
  // handler swallows the rejection and the label stays "Copy"; the prompt can still be selected by
  // hand.
  const copy = async (): Promise<void> => {
    await navigator.clipboard.writeText(prompt);
    setIsCopied(true);
    timer.start(() => setIsCopied(false), COPIED_MS);
  };
  return (
    <div className="kor-chat-setup">
      <header>
        <strong>Ask your local AI agent</strong>
        <Button
          size="small"
          aria-label="Copy the setup prompt"
          icon={isCopied ? <Check size={14} /> : <Copy size={14} />}
          onClick={() => void copy().catch(() => {})}
        >
          {isCopied ? "Copied" : "Copy"}
        </Button>
      </header>
      {/* oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- it scrolls with the keys */}
      <pre role="region" aria-label="Setup prompt" tabIndex={0}>
        {prompt}
      </pre>
    </div>
  );
}
