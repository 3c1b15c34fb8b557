import { isOwnSecret } from '#main/backend/secret-variables.ts';
import type { ToolHost } from '#main/backend/tool-paths.ts';
import { envWithToolPath } from './locate.ts';

/** What a program finds in its environment. No secret of the application comes through, whoever asks for it. */
export async function agentEnvironment(
  host: ToolHost,
  extras: Readonly<Record<string, string>> = {},
): Promise<NodeJS.ProcessEnv> {
  const env = { ...(await envWithToolPath(host)), ...extras };
  return Object.fromEntries(Object.entries(env).filter(([name]) => !isOwnSecret(name)));
}
