/** Joins class lists; of two classes for the same property the later one stays. */
export { cn } from 'tailwind-variants';
