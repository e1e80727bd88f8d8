import { useCallback, useEffect, useRef } from 'react';
import { getSandboxBridge, type SandboxBridge } from './sandbox-bridge.js';
import { createSandboxFrameController } from './sandbox-frame.js';

type SandboxedHtmlPreviewProps = {
  html: string;
  /** Unique among the previews of the page. */
  nodeId: string;
  onResult?: (result: unknown) => void;
  bridge?: SandboxBridge;
  title?: string;
  /** See `createSandboxFrameController`. */
  assetOrigin?: string;
  className?: string;
};

/** Shows HTML that a model or a user wrote. It can run scripts and report one small result; it reaches nothing else. */
export function SandboxedHtmlPreview({
  html,
  nodeId,
  onResult,
  bridge = getSandboxBridge(),
  title = 'Sandboxed HTML preview',
  assetOrigin,
  className,
}: SandboxedHtmlPreviewProps) {
  // A new callback must not start the document anew.
  const latestOnResult = useRef(onResult);
  useEffect(() => {
    latestOnResult.current = onResult;
  });

  const attach = useCallback(
    (frame: HTMLIFrameElement) =>
      createSandboxFrameController({
        bridge,
        html,
        nodeId,
        assetOrigin,
        onResult: (result) => latestOnResult.current?.(result),
      }).attach(frame),
    [bridge, html, nodeId, assetOrigin],
  );

  return (
    <iframe
      ref={attach}
      title={title}
      sandbox="allow-scripts"
      referrerPolicy="no-referrer"
      className={className}
    />
  );
}
