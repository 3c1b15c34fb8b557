import { clsx, createTV, twMerge, type CnOptions } from 'tailwind-variants';

/**
 * It aligns a text, but the merger takes it for a colour and would drop it beside one. So the merger sees another alignment
 * in its place, which nothing here uses; tables of our own, which know it, would hold up every start.
 */
const OWN = 'text-page-start';
const KNOWN = 'text-justify';
const merge = (classes: string): string => twMerge(classes.replaceAll(OWN, KNOWN)).replaceAll(KNOWN, OWN);

/** Joins class lists; of two classes for the same property the later one stays. */
export const cn = (...classes: CnOptions): string => merge(clsx(...classes));

/** Makes the looks of a control, of which the same holds. */
export const tv = createTV({ twMerge: merge });
