import { anything, optional, record, text } from '../fields.ts';
import type { McpAnswer } from '../mcp.ts';
import { type Bytes, gives, route } from '../route.ts';

/** The last slash is part of it. Where no answer is waited for, nothing comes. */
export const take = route('POST /mcp/', {
  summary: 'Take a message of a client that speaks MCP',
  text: { id: optional(anything), method: optional(text), params: optional(record) },
  gives: gives<McpAnswer | McpAnswer[] | Bytes>(),
});
