/** What a client that speaks MCP gets to know of a tool. */
export interface McpTool {
  name: string;
  title: string;
  description: string;
  /** What the tool takes, as a JSON schema. */
  inputSchema: object;
}

/** What a tool says, be it why it refuses. */
export interface McpToolAnswer {
  content: { type: 'text'; text: string }[];
  isError: boolean;
}

export interface McpGreeting {
  protocolVersion: string;
  capabilities: { tools: object };
  serverInfo: { name: string; title: string; version: string };
}

export type McpResult = McpGreeting | { tools: McpTool[] } | McpToolAnswer | Record<string, never>;

/** The answer to one message. */
export type McpAnswer = { jsonrpc: '2.0'; id: unknown } & (
  | { result: McpResult }
  | { error: { code: number; message: string } }
);
