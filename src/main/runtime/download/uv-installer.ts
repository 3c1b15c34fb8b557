/** Fetches the text of uv's own installer, under the installation's environment. */
export async function downloadRuntimeInstaller(
  url: string,
  _env: Readonly<Record<string, string>>,
  signal: AbortSignal,
): Promise<string> {
  const response = await fetch(url, { signal });
  if (!response.ok) throw new Error(`uv installer download failed (${response.status})`);
  return await response.text();
}
