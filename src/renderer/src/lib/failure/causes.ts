/** Common causes that can be told from a raw error text; each has a title and two fixes among the texts. */
export type FailureCause = 'vram' | 'model_missing' | 'busy' | 'timeout' | 'bad_response';

/** The first that matches gives the cause. */
const PATTERNS: readonly [FailureCause, RegExp][] = [
  ['vram', /out of (?:video |gpu )?memory|\bOOM\b|gpu_oom|cuda error: out of|insufficient memory/i],
  [
    'model_missing',
    /model[^.\n]{0,40}not (?:been )?(?:downloaded|found|installed)|not downloaded|repository not found|repo[_ ]?id|no such file[^\n]{0,80}\.(?:safetensors|pt|pth|gguf|onnx|bin)|checkpoint[^\n]{0,40}(?:missing|not found)/i,
  ],
  [
    'busy',
    /already (?:running|in progress)|generation_in_progress|engine (?:is )?busy|\b(?:409|429)\b|too many requests|another (?:generation|job)/i,
  ],
  ['timeout', /timed?[ -]?out|timeout|deadline exceeded|\b(?:408|504|524)\b/i],
];

/** A page that a proxy or a server sent in place of an answer. */
export const looksLikeHtml = (text: string): boolean =>
  /^\s*<(?:!doctype\s+html|(?:html|head|body)[\s>])/i.test(text) || /<\/(?:html|body|title)>/i.test(text);

export function classifyFailure(...texts: (string | null | undefined)[]): FailureCause | undefined {
  const text = texts.filter(Boolean).join('\n');
  if (looksLikeHtml(text)) return /\b(?:408|504|524)\b|time/i.test(text) ? 'timeout' : 'bad_response';
  return PATTERNS.find(([, pattern]) => pattern.test(text))?.[0];
}
