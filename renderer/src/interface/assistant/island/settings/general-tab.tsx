/*
 * Fills the General tab of the assistant settings: the agent CLIs found, help on signing in, what
 * the assistant may do, what the project holds, and the link to the web app. The sections share no
 * local state. Each reads what it needs from the stores or the host and sends changes through
 * `assistantActions`, so a choice made here comes back through the store. The web app section
 * draws nothing where the host offers neither side of the bridge.
 */
import type { ReactNode } from "react";

import { countText } from "#foundation/basics/text/count-text.ts";
import { getHost } from "#interface/host/get-host.ts";
import { Button } from "#interface/kit/buttons/button.tsx";
import { ChoiceRow } from "#interface/kit/choices/choice-row.tsx";
import { FormSection } from "#interface/kit/fields/form.tsx";
import { useSelected } from "#store/use-selected.ts";

import { assistantSessionStore } from "../../conversations/session-store.ts";
import { PROVIDER_ORDER, providerProductName } from "../../providers/provider-names.ts";
import type { ProviderStatusRow } from "../../providers/provider-status.ts";
import { assistantActions } from "../../runtime/assistant-actions.ts";
import type { PreferredProvider } from "../../runtime/assistant-state.ts";
import { assistantStore } from "../../runtime/assistant-store.ts";
import { setAssistantBridge } from "../../runtime/install-runtime.ts";
import { projectSkillStore } from "../../skills/project-skills.ts";
import { webBridgeDialogStore } from "../../workspace/web-bridge-dialog-store.ts";
import { SCOPE_LINES } from "../pickers/scope-lines.ts";
import { StatusDot } from "../pickers/status-dot.tsx";
import { useStatusRows } from "../pickers/use-status-rows.ts";

export const GeneralTab = (): ReactNode => (
  <>
    <Programs />
    <SignInHelp />
    <FormSection title="What the assistant may do">
      <ul>
        {SCOPE_LINES.map((line) => (
          <li key={line}>{line}</li>
        ))}
      </ul>
    </FormSection>
    <ProjectContents />
    <WebApp />
  </>
);

/**
 * Lists the CLIs with the choice for new sessions below them. While there are no rows,
 * `discovering` tells a search under way from one that has not been made.
 */
function Programs(): ReactNode {
  const rows = useStatusRows();
  const isDiscovering = useSelected(assistantStore, ({ discovering }) => discovering);
  // Looking again is blocked while the assistant is busy, as well as during a search that is
  // already running.
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const preferred = useSelected(assistantStore, ({ preferredProvider }) => preferredProvider);
  // "Automatic" can be chosen at all times. A provider is disabled unless a row reports it as
  // available, so with no rows yet each of them is disabled. The stored preference is still passed
  // as the value, even when its own option is disabled.
  const options: readonly { readonly value: PreferredProvider; readonly label: string; readonly disabled?: boolean }[] =
    [
      { value: "auto", label: "Automatic (the last one used)" },
      ...PROVIDER_ORDER.map((value) => ({
        value,
        label: providerProductName(value),
        disabled: !rows.some((row) => row.provider === value && row.available),
      })),
    ];
  return (
    <FormSection title="Agent CLIs on this computer">
      <ul className="kor-chat-programs">
        {rows.map((row) => (
          <ProgramLine key={row.provider} row={row} />
        ))}
        {rows.length === 0 && <li>{isDiscovering ? "Looking…" : "Not looked yet."}</li>}
      </ul>
      <ChoiceRow
        label="New sessions use"
        name="New sessions use"
        options={options}
        value={preferred}
        onChange={(value) => assistantActions.setPreferredProvider(value)}
      />
      <div>
        <Button disabled={isDiscovering || isBusy} onClick={() => void assistantActions.refresh()}>
          Look again
        </Button>
      </div>
    </FormSection>
  );
}

/**
 * Builds one line from parts that may be absent: the version with its separator, the status, the
 * model source and a hint. A missing version takes its dot along, so the line never begins with a
 * separator.
 */
function ProgramLine({ row }: { readonly row: ProviderStatusRow }): ReactNode {
  const catalog = useSelected(assistantStore, ({ catalogs }) => catalogs.get(row.provider));
  const { name, version, status, hint, tone, available } = row;
  // Worked out even without a catalog, but shown only if the program is available and a catalog
  // exists. A CLI catalog of 12 models reads "12 models listed by the CLI"; the other wording is
  // for a catalog from another source.
  const models =
    catalog?.source === "cli" ? `${catalog.models.length} models listed by the CLI` : "the app’s model list";
  return (
    <li>
      <StatusDot tone={tone} />
      <strong>{name}</strong>
      <span>
        {version !== null && (
          <>
            <code>{version}</code> ·{" "}
          </>
        )}
        {status}
        {available && catalog && ` · ${models}`}
        {hint !== null && <span className="ov-hint">{hint}</span>}
      </span>
    </li>
  );
}

/**
 * Fixed text, independent of which CLIs were found. Commands and variable names stand in `code`
 * because users type them literally. JSX drops the line breaks beside the brackets, so no space
 * appears between a bracket and its command.
 */
const SignInHelp = (): ReactNode => (
  <FormSection title="Company account or API key">
    <p>The CLI signs in, never this app: whatever your CLI accepts works here. Set it up once in a terminal:</p>
    <ul>
      <li>
        Claude Code: a Team or Enterprise login (<code>claude auth login</code>, <code>--sso</code> for your company’s
        single sign-on), API billing (<code>claude auth login --console</code> or <code>ANTHROPIC_API_KEY</code>), or
        your cloud: Amazon Bedrock (<code>CLAUDE_CODE_USE_BEDROCK=1</code>), Google Vertex AI (
        <code>CLAUDE_CODE_USE_VERTEX=1</code>), Microsoft Foundry.
      </li>
      <li>
        Codex: <code>codex login</code> with a ChatGPT Business or Enterprise account, or an API key (
        <code>codex login --with-api-key</code>); Azure OpenAI as a provider in <code>/etc/codex/config.toml</code>,
        since the assistant leaves out your own <code>config.toml</code>.
      </li>
      <li>
        OpenCode: <code>opencode auth login</code> for one of its providers.
      </li>
    </ul>
    <p className="ov-hint">Variables set before the app (or the bridge) starts reach the CLI. The app stores no key.</p>
  </FormSection>
);

/**
 * Selects the two counts rather than the lists, as nothing else about sessions and skills is
 * shown. The button changes to the Skills tab through the same action that the dialog's tabs use.
 */
function ProjectContents(): ReactNode {
  const sessions = useSelected(assistantSessionStore, (state) => state.sessions.length);
  const skills = useSelected(projectSkillStore, (state) => state.skills.length);
  return (
    <FormSection title="This project">
      <p>
        {countText(sessions, "session")} and {countText(skills, "project skill")}, saved with the project file.
      </p>
      <div>
        <Button onClick={() => assistantActions.openSettings("skills")}>Skills…</Button>
      </div>
    </FormSection>
  );
}

/**
 * Three cases: with neither `webBridge` nor a bridge there is no section; with `webBridge` alone
 * it offers the dialog that sets the web app up; with a bridge it shows the connection, or a note
 * on how to get one.
 */
function WebApp(): ReactNode {
  const isAvailable = useSelected(assistantStore, ({ available }) => available);
  const isBusy = useSelected(assistantStore, ({ busy }) => busy);
  const { assistant, assistantBridge: bridge } = getHost();
  // Past this line a missing bridge means that `webBridge` is there, which is why the next check
  // looks at `bridge` alone.
  if (!assistant?.webBridge && !bridge) return null;
  if (!bridge) {
    return (
      <FormSection title="Web app">
        <p>Let the web app use the agent CLIs on this computer.</p>
        <div>
          <Button
            onClick={() => {
              // The settings close first, so that the two dialogs do not stand open together.
              assistantActions.closeSettings();
              webBridgeDialogStore.setState({ open: true });
            }}
          >
            Assistant for the web app…
          </Button>
        </div>
      </FormSection>
    );
  }
  return (
    <FormSection title="Web app">
      {isAvailable ? (
        <>
          <p>
            Connected through the assistant bridge at <code>{bridge.url}</code>.
          </p>
          <div>
            <Button
              disabled={isBusy}
              onClick={() => {
                // The pairing is forgotten through the bridge itself, before the runtime is given
                // `null` in its place together with the sentence that asks for a new pairing. The
                // button is disabled while the assistant is busy, so this does not start in the
                // middle of its work.
                bridge.forget();
                assistantActions.closeSettings();
                setAssistantBridge(null, "Pair with the assistant bridge again.");
              }}
            >
              Forget this pairing
            </Button>
          </div>
        </>
      ) : (
        <p>Not connected: the column shows how to start the assistant bridge on this computer and pair with it.</p>
      )}
    </FormSection>
  );
}
