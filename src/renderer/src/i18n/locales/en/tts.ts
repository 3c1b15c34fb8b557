export default {
  droppedChunks_one: 'Dropped chunks {{count}}',
  droppedChunks_other: 'Dropped chunks {{count}}',
  droppedChunksWithText_one: 'Dropped chunks with text {{count}}',
  droppedChunksWithText_other: 'Dropped chunks with text {{count}}',
  generationComplete: 'Generation complete',
  routingCaveat: 'Routing caveat {{reason}}',
  routingFallback: 'Routing fallback {{reason}}',
} as const;
