import { injectBridgeShim } from './preview-document.js';
import type { SandboxBridge } from './sandbox-bridge.js';
import { stagePreviewDocument } from './stage-preview.js';

type FrameOptions = {
  bridge: SandboxBridge;
  html: string;
  /** Told to the document. */
  nodeId: string;
  onResult: (result: unknown) => void;
  onMisuse: () => void;
  onUnconfined?: () => void;
  /** The user wants it all the same. */
  mayReachOut?: boolean;
  /** The page's own origin, for documents that load scripts or styles which the application serves. */
  assetOrigin?: string;
  stagePreview?: typeof stagePreviewDocument;
};

const STAGING_FAILED_DOCUMENT =
  '<!DOCTYPE html>\n<p style="margin:16px;font:13px system-ui,sans-serif;color:gray">Preview unavailable — the document could not be staged (see console).</p>';

/** Shows one document in a frame. */
export function createSandboxFrameController({
  bridge,
  html,
  nodeId,
  onResult,
  onMisuse,
  onUnconfined,
  mayReachOut,
  assetOrigin,
  stagePreview = stagePreviewDocument,
}: FrameOptions) {
  const previewDocument = injectBridgeShim(html, nodeId, { assetOrigin, mayReachOut });

  async function load(frame: HTMLIFrameElement, isAttached: () => boolean): Promise<void> {
    try {
      const url = await stagePreview(previewDocument, assetOrigin);
      if (!isAttached()) return;
      // Inline content of an earlier failure would win over the address.
      frame.removeAttribute('srcdoc');
      frame.src = url;
    } catch (error) {
      if (!isAttached()) return;
      console.error('[SandboxedHtmlPreview] staging failed', error);
      frame.srcdoc = STAGING_FAILED_DOCUMENT;
    }
  }

  return {
    /** Returns what takes the document off the frame again. */
    attach(frame: HTMLIFrameElement): () => void {
      const source = frame.contentWindow;
      if (!source) return () => {};
      // Before anything loads: the document may report at once.
      const unregister = bridge.registerFrame({ source, onResult, onMisuse, onUnconfined });
      let isAttached = true;
      void load(frame, () => isAttached);
      return () => {
        isAttached = false;
        unregister();
      };
    },
  };
}
