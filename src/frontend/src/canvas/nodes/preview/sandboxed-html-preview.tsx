import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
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

/** Shows HTML that a model or a user wrote. It can run scripts and report small results; it reaches nothing else. */
export function SandboxedHtmlPreview(props: SandboxedHtmlPreviewProps) {
  const { html, nodeId, assetOrigin } = props;
  // Each document gets a frame of its own: a late message of the last one would pass for the new one's.
  // biome-ignore lint/correctness/useExhaustiveDependencies: these make the document
  const documentKey = useMemo(() => crypto.randomUUID(), [html, nodeId, assetOrigin]);
  return <DocumentFrame key={documentKey} {...props} />;
}

function DocumentFrame({
  html,
  nodeId,
  onResult,
  bridge = getSandboxBridge(),
  title = 'Sandboxed HTML preview',
  assetOrigin,
  className,
}: SandboxedHtmlPreviewProps) {
  const [isStopped, setIsStopped] = useState(false);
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
        // At once: behind this message thousands more may be waiting.
        onMisuse: () => flushSync(() => setIsStopped(true)),
      }).attach(frame),
    [bridge, html, nodeId, assetOrigin],
  );

  if (isStopped) {
    return (
      <p className="p-4 text-bad text-sm">This page was stopped, because it tried to flood the window.</p>
    );
  }
  return (
    <iframe
      ref={attach}
      title={title}
      sandbox="allow-scripts"
      // Keeps the keys that are typed elsewhere from a page that takes the focus for itself.
      allow="focus-without-user-activation 'none'"
      referrerPolicy="no-referrer"
      className={className}
    />
  );
}
