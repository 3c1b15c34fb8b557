/** For seconds and ratios that are written down: further places tell nothing. */
export const toThousandths = (value: number): number => Math.round(value * 1000) / 1000;
