import { errorText } from "#foundation/basics/text/error-text.ts";
import type { AutomationStatus } from "#interface/host/desktop-bridge.ts";
import { getHost } from "#interface/host/get-host.ts";
import { createStore } from "#store/observable.ts";

/** Whether agents outside the program can reach the window, and what they did. */
interface AutomationEndpointState {
  /** Whether there can be any: a page in a browser has no address of its own. */
  readonly available: boolean;
  readonly enabled: boolean;
  readonly url: string | null;
  readonly token: string | null;
  /** It is being switched on or off. */
  readonly busy: boolean;
  /** Since the page was loaded. */
  readonly requestCount: number;
  readonly lastMethod: string | null;
  /** Why it could not be switched. */
  readonly error: string | null;
  setEnabled(enabled: boolean): Promise<void>;
  /** What the user gives to an agent; null while the endpoint is off. */
  connectionText(): string | null;
}

export const automationEndpointStore = createStore<AutomationEndpointState>((set, get) => ({
  available: Boolean(getHost().automation),
  enabled: false,
  url: null,
  token: null,
  busy: false,
  requestCount: 0,
  lastMethod: null,
  error: null,
  async setEnabled(enabled) {
    const { automation } = getHost();
    if (!automation) return;
    set({ busy: true, error: null });
    try {
      showAutomationStatus(await automation.setEnabled(enabled));
    } catch (error) {
      set({ error: errorText(error) });
    } finally {
      set({ busy: false });
    }
  },
  connectionText() {
    const { enabled, url, token } = get();
    return enabled && url !== null ? JSON.stringify({ url, ...(token !== null && { token }) }) : null;
  },
}));

export const showAutomationStatus = ({ enabled, url, token }: AutomationStatus): void =>
  automationEndpointStore.setState({ enabled, url, token });
