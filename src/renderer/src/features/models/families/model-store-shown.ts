import { createContext } from 'react';

/** Set where a list of every model already stands above: rows that could only install one of them again stay away. */
export const ModelStoreShownContext = createContext(false);
