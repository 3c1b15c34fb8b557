import { useRouter, type ErrorComponentProps } from '@tanstack/react-router';
import { ErrorRecovery } from './error-recovery.tsx';

/** Takes the place of a page that failed; the frame around it stays in use. */
export function RouteError({ error }: ErrorComponentProps) {
  const router = useRouter();
  return (
    <>
      <div className="title-bar" />
      <ErrorRecovery error={error} reset={() => void router.invalidate()} />
    </>
  );
}
