import { Component, type ErrorInfo, type ReactNode } from 'react';
import { captureException } from '#page/lib/analytics.ts';
import { ErrorRecovery } from './error-recovery.tsx';

/** Keeps a failure anywhere in the application from leaving an empty window. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { failure: { error: unknown } | null }> {
  override state = { failure: null as { error: unknown } | null };

  static getDerivedStateFromError(error: unknown) {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    captureException(error, 'renderer:react-boundary');
    console.error('[Ondrelle UI]', error, componentStack);
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return (
      <div className="flex h-dvh flex-col">
        <ErrorRecovery error={failure.error} reset={() => this.setState({ failure: null })} />
      </div>
    );
  }
}
