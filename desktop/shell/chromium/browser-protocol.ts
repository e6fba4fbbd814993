/** The part of the browser's debugging protocol that the program uses. */

export interface BrowserCommands {
  "Browser.close": Command;
  "Browser.getVersion": Command<object, { readonly product: string }>;
  "Browser.getWindowForTarget": Command<{ targetId: string }, { readonly windowId: number }>;
  "Browser.getWindowBounds": Command<{ windowId: number }, { readonly bounds: { readonly windowState: WindowState } }>;
  "Browser.setPermission": Command<{ origin: string; permission: { name: "local-fonts" }; setting: "granted" }>;
  "Browser.setWindowBounds": Command<{ windowId: number; bounds: { windowState: WindowState } }>;
  "Page.addScriptToEvaluateOnNewDocument": Command<{ source: string }>;
  "Page.bringToFront": Command;
  "Page.enable": Command;
  "Page.handleJavaScriptDialog": Command<{ accept: boolean }>;
  "Page.navigate": Command<{ url: string }, { readonly errorText?: string }>;
  "Page.resetNavigationHistory": Command;
  "Runtime.addBinding": Command<{ name: string }>;
  "Runtime.callFunctionOn": Command<
    {
      functionDeclaration: string;
      /**
       * Context ids arrive with Runtime.executionContextCreated and Runtime.bindingCalled; one
       * goes stale once its document is replaced.
       */
      executionContextId: number;
      arguments: readonly { readonly value: string }[];
      /**
       * Has the browser answer with the value itself as JSON instead of a handle to an object in
       * the page.
       */
      returnByValue: true;
    },
    { readonly result: { readonly value?: unknown } }
  >;
  "Runtime.enable": Command;
  "Runtime.evaluate": Command<{ expression: string; userGesture: boolean }>;
  "Storage.setCookies": Command<{ cookies: readonly Cookie[] }>;
  "Target.attachToTarget": Command<{ targetId: string; flatten: true }, { readonly sessionId: string }>;
  "Target.closeTarget": Command<{ targetId: string }>;
  "Target.setDiscoverTargets": Command<{ discover: true }>;
}

/**
 * Ties what a method takes to what it answers: DebuggingPipe.send looks both up by the method's
 * name. The types are not checked at run time, so a wrong entry here shows only when the browser
 * refuses or a field is undefined.
 */
interface Command<Params = object, Result = object> {
  readonly params: Params;
  readonly result: Result;
}

export type WindowState = "normal" | "minimized" | "maximized" | "fullscreen";

/**
 * The browser derives domain and path from the url. httpOnly keeps the page's scripts from reading
 * the cookie.
 */
interface Cookie {
  readonly name: string;
  readonly value: string;
  readonly url: string;
  readonly httpOnly: true;
  readonly sameSite: "Strict";
}

/**
 * Keyed by the method name of messages that carry no id; DebuggingPipe.on picks the listener's
 * parameter type from here.
 */
export interface BrowserEvents {
  "Page.javascriptDialogOpening": { readonly type: "alert" | "confirm" | "prompt" | "beforeunload" };
  "Runtime.bindingCalled": { readonly name: string; readonly payload: string; readonly executionContextId: number };
  "Runtime.executionContextCreated": {
    readonly context: {
      readonly id: number;
      readonly origin: string;
      /**
       * Tells contexts apart: frameId names the frame, and isDefault is true for the world of the
       * page's own scripts, false for isolated ones.
       */
      readonly auxData?: { readonly frameId?: string; readonly isDefault?: boolean };
    };
  };
  "Runtime.exceptionThrown": {
    readonly exceptionDetails: { readonly text: string; readonly exception?: { readonly description?: string } };
  };
  "Target.targetCrashed": { readonly targetId: string; readonly status: string; readonly errorCode: number };
  "Target.targetCreated": {
    /**
     * Listeners have to filter by type, because frames ("iframe") and developer tools are reported
     * as well as the window's page.
     */
    readonly targetInfo: { readonly targetId: string; readonly type: string; readonly url: string };
  };
  "Target.targetInfoChanged": BrowserEvents["Target.targetCreated"];
  "Target.targetDestroyed": { readonly targetId: string };
}
