import { Button, type ButtonProps } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';

/** Shows in its own place that its work goes on. */
export const WorkButton = ({ working, children, ...props }: ButtonProps & { working: boolean }) => (
  <Button variant="outline" aria-busy={working} {...props}>
    {working && <Spinner />}
    {children}
  </Button>
);
