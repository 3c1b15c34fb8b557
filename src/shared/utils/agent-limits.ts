/** What an agent program translates at once: more than that it doesn't answer whole. */
export const MAX_AGENT_LINES = 1000;
export const MAX_AGENT_BYTES = 500_000;
