/** The project that the program was started with where it has no window of its own; the page's address names it. */
export async function servedProjectText(signal: AbortSignal): Promise<string | null> {
  try {
    const key = new URLSearchParams(location.search).get("project");
    if (key === null) return null;
    const response = await fetch(`/project/${encodeURIComponent(key)}`, { signal });
    return response.ok ? await response.text() : null;
  } catch {
    return null;
  }
}
