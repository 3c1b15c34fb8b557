/**
 * Reports on a finished take and on where the engine ran. Callers ask for droppedChunks without a
 * suffix and pass count: i18next takes _one for 1 and _other for 0 or 2. The variant that quotes
 * the missing words needs text as well.
 */
export default {
  droppedChunks_one: '{{count}} part of the text is missing from this take. Generate it again.',
  droppedChunks_other: '{{count}} parts of the text are missing from this take. Generate it again.',
  droppedChunksWithText_one:
    '{{count}} part of the text is missing from this take. Generate it again. Missing: “{{text}}”',
  droppedChunksWithText_other:
    '{{count}} parts of the text are missing from this take. Generate it again. Missing: “{{text}}”',
  generationComplete: 'Your take is ready',
  routingCaveat: 'Running on the graphics card, but: {{reason}}',
  routingFallback:
    'Running on the processor, which is slower: this engine cannot use the graphics card here. {{reason}}',
} as const;
