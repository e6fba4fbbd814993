/**
 * The browser tells of a wish to close the window only by asking the page, and a page that hangs never passes it on.
 * A sandboxed frame is asked as well, and has a process of its own; the main process makes it object.
 */
export function addCloseWitness(): void {
  const frame = document.createElement("iframe");
  frame.sandbox.add("allow-scripts", "allow-modals");
  frame.srcdoc = "";
  frame.hidden = true;
  document.body.append(frame);
  navigation.addEventListener("navigate", ({ navigationType }) => {
    if (navigationType === "reload") frame.remove();
  });
}
