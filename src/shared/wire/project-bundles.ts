/** In bytes: what the backend takes in, and what it packs. */
export const LARGEST_BUNDLE = 1_082_130_432;
