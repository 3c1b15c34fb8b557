/*
 * Recognises in an agent program's event that the provider has refused, and makes a failure of it
 * that a person can act on. A status leads to a name, and the name to message and kind; any other
 * event gives undefined.
 */
import { KnownFailure } from '#shared/utils/known-failure.ts';
import type { AgentEvent } from './agent-event.ts';

/** By the names that whoever asked knows them by. */
const REFUSALS = {
  AgentAuthenticationError: {
    message:
      'The provider of the agent refuses its sign-in. Sign in again in the program of the agent, then try again.',
    kind: 'agent_sign_in',
  },
  AgentRateLimitError: {
    message: 'The provider of the agent takes no more requests for now. Wait a while, or choose another agent.',
    kind: 'agent_limit',
  },
  AgentModelError: {
    message:
      'The provider of the agent does not offer the model that was asked for. Choose another one in the program of the agent.',
    kind: 'agent_model',
  },
} as const;
type Refusal = keyof typeof REFUSALS;

const BY_STATUS = new Map<number | undefined, Refusal>([
  [401, 'AgentAuthenticationError'],
  [403, 'AgentAuthenticationError'],
  [429, 'AgentRateLimitError'],
  [404, 'AgentModelError'],
]);

/** What the agent's own provider has refused, if that is what a program tells with an event. */
export function readRefusal(event: AgentEvent): (Error & { name: Refusal }) | undefined {
  const { type, is_api_error_message: isRefusal, error, api_error_status: told } = event;
  if (type !== 'error' && !isRefusal) return undefined;
  // The status inside the error goes before the one beside it: 429 inside and 404 beside give
  // AgentRateLimitError.
  const status = (typeof error === 'object' ? error.data.statusCode : undefined) ?? told;
  // This error is a bare string without a status of its own, so it is matched before the table is
  // asked.
  const name = error === 'account_on_hold' ? 'AgentAuthenticationError' : BY_STATUS.get(status);
  if (!name) return undefined;
  const { message, kind } = REFUSALS[name];
  // The name is what the completion server picks its HTTP status by.
  return Object.assign(new KnownFailure(message, { kind }), { name });
}
