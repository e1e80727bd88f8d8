import { useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { create } from 'zustand';
import { Button } from '#lib/ui/button.js';
import { useLatest } from '#lib/ui/use-latest.js';
import { getSandboxBridge, type SandboxBridge } from './sandbox-bridge.js';
import { createSandboxFrameController } from './sandbox-frame.js';

type SandboxedHtmlPreviewProps = {
  html: string;
  /** Unique among the previews of the page. */
  nodeId: string;
  onResult?: (result: unknown) => void;
  /** Reaches the document as a message, and so does each change of it, without starting it anew. */
  news?: unknown;
  bridge?: SandboxBridge;
  title?: string;
  /** See `createSandboxFrameController`. */
  assetOrigin?: string;
  className?: string;
};

/** Whether pages run here although this browser cannot keep them from reaching out: for all of them, until the next start. */
const usePermission = create(() => ({ mayReachOut: false }));

/** Shows HTML that a model or a user wrote. It can run scripts and report small results; it reaches nothing else. */
export function SandboxedHtmlPreview(props: SandboxedHtmlPreviewProps) {
  const { html, nodeId, assetOrigin } = props;
  const { mayReachOut } = usePermission();
  // Each document gets a frame of its own: a late message of the last one would pass for the new one's.
  // biome-ignore lint/correctness/useExhaustiveDependencies: these make the document
  const documentKey = useMemo(() => crypto.randomUUID(), [html, nodeId, assetOrigin, mayReachOut]);
  return <DocumentFrame key={documentKey} {...props} />;
}

function DocumentFrame({
  html,
  nodeId,
  onResult,
  news,
  bridge = getSandboxBridge(),
  title = 'Sandboxed HTML preview',
  assetOrigin,
  className,
}: SandboxedHtmlPreviewProps) {
  const [isStopped, setIsStopped] = useState(false);
  const [isHeld, setIsHeld] = useState(false);
  // A new callback must not start the document anew.
  const latestOnResult = useLatest(onResult);

  const shownFrame = useRef<HTMLIFrameElement>(null);
  const attach = useCallback(
    (frame: HTMLIFrameElement) => {
      shownFrame.current = frame;
      return createSandboxFrameController({
        bridge,
        html,
        nodeId,
        assetOrigin,
        mayReachOut: usePermission.getState().mayReachOut,
        onUnconfined: () => setIsHeld(true),
        onResult: (result) => latestOnResult.current?.(result),
        // At once: behind this message thousands more may be waiting.
        onMisuse: () => flushSync(() => setIsStopped(true)),
      }).attach(frame);
    },
    [bridge, html, nodeId, assetOrigin],
  );
  useEffect(() => tell(shownFrame.current, news), [news]);

  if (isStopped) {
    return (
      <p className="p-4 text-bad text-sm">This page was stopped, because it tried to flood the window.</p>
    );
  }
  if (isHeld) {
    return (
      <div className="flex flex-col items-start gap-3 overflow-y-auto bg-panel p-4 text-ink text-sm">
        <p>
          This page was not started: a model may have written it, and this browser cannot keep it from sending
          data to the internet. Chromium, Chrome and Edge can, from version 156 on.
        </p>
        <Button size="small" onClick={() => usePermission.setState({ mayReachOut: true })}>
          Run such pages anyway
        </Button>
      </div>
    );
  }
  return (
    <iframe
      ref={attach}
      title={title}
      onLoad={({ currentTarget }) => tell(currentTarget, news)}
      sandbox="allow-scripts"
      // Keeps the keys that are typed elsewhere from a page that takes the focus for itself.
      allow="focus-without-user-activation 'none'"
      referrerPolicy="no-referrer"
      className={className}
    />
  );
}

/** The document has no origin by which it could be addressed. */
function tell(frame: HTMLIFrameElement | null, news: unknown): void {
  if (news !== undefined) frame?.contentWindow?.postMessage(news, '*');
}
