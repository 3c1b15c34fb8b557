/** Behind a point in every language: for fields of numbers, and for files. People read `figure`. */
export const plainFigure = (value: number, decimals: number): string => value.toFixed(decimals);

/** Rounds the exact value; a multiplication first would add its own error. */
export const rounded = (value: number, decimals: number): number => Number(plainFigure(value, decimals));
