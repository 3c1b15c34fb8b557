import { cn } from '#page/lib/cn.ts';
import { CodeInput } from '../ui/code-input.tsx';

/** All fields at the end of the rows of a panel are as wide; below the words they take the whole width. */
export const rowFieldWidth = 'w-full @md/settings:w-72';

export const RowInput = ({ className, ...props }: Parameters<typeof CodeInput>[0]) => (
  <CodeInput className={cn(rowFieldWidth, className)} {...props} />
);
