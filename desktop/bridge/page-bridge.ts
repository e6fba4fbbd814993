/*
 * Builds the object through which the page uses the desktop program, out of a transport that can
 * only call and listen. Most members just bind the name of a kind, so the page never handles these
 * names itself. Calls go out and answer with a promise; subscriptions hand back a function that
 * ends them. Two members do more: opening files also asks for the file the program was launched
 * with, and an assistant session joins a filtered listener with a subscription in the main
 * process.
 */
import type { BridgeCalls, BridgeNotices } from "../contract/bridge-kinds.ts";
import type { DesktopBridge } from "../contract/desktop-bridge.ts";

/** Carries calls to the main process and notices back, each in the order in which they were made. */
export interface PageTransport {
  /**
   * The kind settles both the arguments and the result. Awaited makes the promise a single one,
   * whether the handler's type answers a value or a promise.
   */
  call<Kind extends keyof BridgeCalls>(
    kind: Kind,
    args: Parameters<BridgeCalls[Kind]>,
  ): Promise<Awaited<ReturnType<BridgeCalls[Kind]>>>;
  /** Answers the function that ends the subscription. */
  listen<Kind extends keyof BridgeNotices>(kind: Kind, listener: (...args: BridgeNotices[Kind]) => void): () => void;
}

/**
 * These are known when the bridge is built, so the page reads them without a call.
 */
type FixedParts = Pick<DesktopBridge, "platform" | "versions"> & {
  /** The page draws the window's frame, so it needs the buttons that belong there. */
  readonly drawsFrame: boolean;
};

/** The desktop program as the page sees it. */
export function createPageBridge(
  transport: PageTransport,
  { platform, versions, drawsFrame }: FixedParts,
): DesktopBridge {
  // Binding the kind sends nothing yet. Only the function that comes out makes the call, so
  // call("project.save") is a method that passes its arguments on as one array.
  const call =
    <Kind extends keyof BridgeCalls>(kind: Kind) =>
    (...args: Parameters<BridgeCalls[Kind]>) =>
      transport.call(kind, args);
  // The page passes its listener later and gets back the transport's function for ending the
  // subscription.
  const subscription =
    <Kind extends keyof BridgeNotices>(kind: Kind) =>
    (listener: (...args: BridgeNotices[Kind]) => void) =>
      transport.listen(kind, listener);

  // When drawsFrame is false, spreading it adds nothing: the window member is then absent, not
  // merely undefined, and the page can test for it.
  return {
    platform,
    ...(drawsFrame && {
      window: {
        minimize: call("window.minimize"),
        maximizeToggle: call("window.maximizeToggle"),
        close: call("window.close"),
        isMaximized: call("window.isMaximized"),
        onMaximizedChange: subscription("window.onMaximizedChange"),
      },
    }),
    versions,
    project: {
      openDialog: call("project.openDialog"),
      saveDialog: call("project.saveDialog"),
      save: call("project.save"),
      exportDialog: call("project.exportDialog"),
      writeBinary: call("project.writeBinary"),
      readRecovery: call("project.readRecovery"),
      writeRecovery: call("project.writeRecovery"),
      clearRecovery: call("project.clearRecovery"),
      onCloseRequested: subscription("project.onCloseRequested"),
      respondClose: call("project.respondClose"),
      // A file from the launch arrives through the answer to a call, later ones through notices.
      // The listener is called with the same path and text in both cases.
      onOpenRequested(listener) {
        // It is handed out once, so it goes to the listener that asked, even if that one has left since.
        void transport.call("project.takeLaunchFile", []).then((file) => file && listener(file.path, file.text));
        // The function answered here ends only the notices; it doesn't hold back a launch file
        // still on its way.
        return transport.listen("project.onOpenRequested", listener);
      },
    },
    recentFiles: {
      list: call("recentFiles.list"),
      remove: call("recentFiles.remove"),
      openPath: call("recentFiles.openPath"),
      locate: call("recentFiles.locate"),
      confirmOpened: call("recentFiles.confirmOpened"),
      keep: call("recentFiles.keep"),
      duplicate: call("recentFiles.duplicate"),
    },
    slicers: {
      list: call("slicers.list"),
      add: call("slicers.add"),
      remove: call("slicers.remove"),
      setDefault: call("slicers.setDefault"),
      open: call("slicers.open"),
      stopSlicing: call("slicers.stopSlicing"),
      orca: {
        status: call("orca.status"),
        presets: call("orca.presets"),
        slice: call("orca.slice"),
        bambuConnect: call("orca.bambuConnect"),
      },
    },
    openWebPage: call("openWebPage"),
    automation: {
      status: call("automation.status"),
      setEnabled: call("automation.setEnabled"),
      onRequest: subscription("automation.onRequest"),
      respond: call("automation.respond"),
    },
    assistant: {
      harness: {
        request: call("harness.request"),
        // Settles only when the main process has accepted the subscription, so the caller has no
        // function to end it before then.
        async subscribe(hostSessionId, listener) {
          // Listening starts before the subscription is requested, because payloads may come
          // before the call's answer does and would be lost otherwise. One kind of notice carries
          // the payloads of all sessions, hence the comparison of ids.
          const stopListening = transport.listen("harness.onPayload", (id, payload) => {
            if (id === hostSessionId) listener(payload);
          });
          try {
            await transport.call("harness.subscribe", [hostSessionId]);
          } catch (error) {
            // A refused subscription must not leave its listener behind. The error still goes to
            // the caller.
            stopListening();
            throw error;
          }
          return () => {
            // The listener goes first, so payloads still on their way are no longer delivered
            // while the main process handles the unsubscribe. Nobody waits for that call.
            stopListening();
            void transport.call("harness.unsubscribe", [hostSessionId]);
          };
        },
      },
      onToolRequest: subscription("assistant.onToolRequest"),
      respondTool: call("assistant.respondTool"),
      webBridge: { status: call("webBridge.status"), setEnabled: call("webBridge.setEnabled") },
    },
    updates: {
      status: call("updates.status"),
      installNow: call("updates.installNow"),
      onStatus: subscription("updates.onStatus"),
    },
  };
}
