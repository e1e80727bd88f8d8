import { Component, type ErrorInfo, type ReactNode } from 'react';

type BoundaryProps = {
  children: ReactNode;
  /** What stands in the place of the children. `goOn` tries them once more. */
  renderFailure: (error: unknown, goOn: () => void) => ReactNode;
};

type State = { failure: { error: unknown } | null };

/** Keeps a part that cannot be drawn from taking down what is around it. The framework offers this to classes only. */
export class Boundary extends Component<BoundaryProps, State> {
  override state: State = { failure: null };

  static getDerivedStateFromError(error: unknown): State {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo) {
    console.error('[ErrorBoundary] Uncaught error:', error, info.componentStack);
  }

  override render() {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    return this.props.renderFailure(failure.error, () => this.setState({ failure: null }));
  }
}
