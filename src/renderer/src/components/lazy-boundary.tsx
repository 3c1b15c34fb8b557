import { Component, type ReactNode } from 'react';
import { reportFailedPart } from '#page/lib/diagnostics/error-recovery.ts';

interface LazyBoundaryProps {
  /** Says that the part failed. With null, and nobody to call, a notice does. */
  fallback: ReactNode;
  onError?: (error: unknown) => void;
  /** After how long the part is tried again; else it stays failed until its parent gives it a new key. */
  retryMs?: number;
  children: ReactNode;
}

/** Keeps the failure of a small part of the page in its place. */
export class LazyBoundary extends Component<LazyBoundaryProps, { failed: boolean }> {
  override state = { failed: false };
  private retry: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError() {
    return { failed: true };
  }

  override componentDidCatch(error: unknown) {
    const { fallback, onError, retryMs } = this.props;
    // Once is enough for a notice: a new try that fails changes nothing.
    reportFailedPart(error, fallback !== null || onError !== undefined || this.retry !== undefined);
    onError?.(error);
    if (retryMs !== undefined) this.retry = setTimeout(() => this.setState({ failed: false }), retryMs);
  }

  override componentWillUnmount() {
    clearTimeout(this.retry);
  }

  override render() {
    return this.state.failed ? this.props.fallback : this.props.children;
  }
}
