import { apiJson } from '#page/lib/api/client.ts';
import {
  buildDesignInstruct,
  mergeDescribedAttrs,
  sanitizeInstruct,
  type SanitizedInstruct,
} from '#shared/utils/voice-attributes.ts';
import * as designRoutes from '#shared/wire/routes/design.ts';

/** A style in the engine's words. People write others, too, and in any language: the backend knows what they mean. */
export async function readStyle(style: string, signal?: AbortSignal): Promise<SanitizedInstruct> {
  const known = sanitizeInstruct(style);
  if (known.unsupported.length === 0) return known;
  try {
    const description = known.unsupported.join(', ');
    const { attrs, unmatched = [] } = await apiJson(designRoutes.describe, { json: { description }, signal });
    const described = buildDesignInstruct(mergeDescribedAttrs(attrs)).instruct;
    const { instruct, duplicates, conflicts } = sanitizeInstruct([known.instruct, described].join(', '));
    return {
      instruct,
      unsupported: unmatched,
      duplicates: [...known.duplicates, ...duplicates],
      conflicts: [...known.conflicts, ...conflicts],
    };
  } catch {
    // The take itself tells why nothing answers.
    signal?.throwIfAborted();
    return known;
  }
}
