import { clsx, createTV, createTwMerge, type CnOptions } from 'tailwind-variants/config';

/** Else it would count as a colour, and go as soon as another one follows. */
const extend = { classGroups: { 'text-alignment': ['text-page-start'] } };

const merge = createTwMerge({ extend });

/** Joins class lists; of two classes for the same property the later one stays. */
export const cn = (...classes: CnOptions): string => merge(clsx(...classes));

/** Makes the looks of a control, of which the same holds. */
export const tv = createTV({ twMergeConfig: { extend } });
