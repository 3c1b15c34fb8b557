import type { DubTranslationRequest } from '#bridge/table.ts';
import { MAX_AGENT_BYTES, MAX_AGENT_LINES } from '#shared/utils/agent-limits.ts';

type Line = DubTranslationRequest['segments'][number];

const encoder = new TextEncoder();
const bytesOf = ({ sourceText, currentText = '' }: Line) => encoder.encode(sourceText + currentText).length;

/** The lines in parts that an agent takes at once, of about the same length: a lone last line would lack its neighbours. */
export function agentParts(lines: readonly Line[]): Line[][] {
  const most = Math.ceil(lines.length / Math.ceil(lines.length / MAX_AGENT_LINES));
  const parts: Line[][] = [];
  let bytes = 0;
  for (const line of lines) {
    const size = bytesOf(line);
    const part = parts.at(-1);
    if (part && part.length < most && bytes + size <= MAX_AGENT_BYTES) {
      part.push(line);
      bytes += size;
    } else {
      parts.push([line]);
      bytes = size;
    }
  }
  return parts;
}
