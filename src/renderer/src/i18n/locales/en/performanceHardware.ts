/**
 * Describes the hardware that was found and how the choice of models was fitted to it. The texts
 * under reason are nested, so a lookup needs the dotted key, as in reason.memory. Units stand in
 * the text: a ram of 16 reads 16 GB RAM.
 */
export default {
  adjusted: 'Adapted to your hardware',
  appVram: 'VRAM used by Ondrelle',
  estimate:
    'An estimate that leaves room for the system. Installed models that speak the language are used, and loaded when needed.',
  everyTwoSeconds: 'every 2 s',
  fits: 'Fits your hardware',
  liveUsage: 'In use now',
  priority: 'Voice quality comes first; the other tools share the memory that is left.',
  reason: {
    fits: 'Fits',
    installed: 'Installed models only',
    kept: 'Your choice is kept',
    memory: 'Limited by memory',
    unknown: 'Hardware could not be checked',
  },
  specs: '{{ram}} GB RAM · {{cores}} CPU threads',
  unknown: 'Your hardware could not be checked',
  voiceFirst: 'Voice quality first',
  vram: '{{memory}} GB VRAM',
} as const;
