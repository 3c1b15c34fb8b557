/** With a decimal point in every language, as number fields and files need it. For people to read there is `figure`. */
export const plainFigure = (value: number, decimals: number): string => value.toFixed(decimals);

/** Rounds the exact value; a multiplication first would add its own error. */
export const rounded = (value: number, decimals: number): number => Number(plainFigure(value, decimals));
