import { createContext } from 'react';

/** The addresses whose pages there aren't at the moment, nor any page below them, though they have routes. */
export const HiddenPagesContext = createContext<readonly string[]>([]);
