import { createStore } from 'zustand/vanilla';

type PaletteDialog = 'commands' | 'keys';

/** Which of the palette's dialogs is open. It stands apart from them: what opens them works before they have come. */
export const paletteStore = createStore<{ open: PaletteDialog | null }>(() => ({ open: null }));

export const showPalette = (open: PaletteDialog): void => paletteStore.setState({ open });

/** One that has made way for the other closes nothing. */
export const closePalette = (dialog: PaletteDialog): void =>
  paletteStore.setState(({ open }) => ({ open: open === dialog ? null : open }));
