/** Texts that translations carry and that no screen asks for today, one file for each namespace. */
export { default as common } from './spare/common.ts';
