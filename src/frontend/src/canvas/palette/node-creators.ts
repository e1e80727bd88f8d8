import { STORAGE_KEYS, store } from '#lib/window/storage.js';
import { showToast } from '#lib/window/toast.js';
import type { CanvasNode, NodeData } from '#shared/graph/graph-records.js';
import { USER } from '#shared/graph/message-author.js';
import { CUSTOM_NODE_PREFIX } from '#shared/graph/node-families.js';
import { TALK_WIDTH } from '#shared/graph/talk-column.js';
import { newThreadId, randomId } from '#shared/values/random-id.js';
import type { CanvasOps } from '../controller/canvas-ops.js';
import { readContextProfile } from '../controller/context-profile.js';
import { INPUT_NODE_SIZE, shownSize } from '../layout/node-size.js';
import { addInOpenPlace } from './open-place.js';

export type NodeCreators = ReturnType<typeof createNodeCreators>;

/** One operation for each entry of the node palette; each adds its node in the middle of the view. */
export function createNodeCreators(canvas: CanvasOps) {
  const { graphId, projectId } = canvas;

  function add(
    type: string,
    data: NodeData,
    { id = randomId(6), position = canvas.getViewCenter(), ...rest }: Partial<CanvasNode> = {},
  ): void {
    const node = { ...rest, id, type, position, data };
    const { width, height } = shownSize(node);
    const corner = { x: position.x - width / 2, y: position.y - height / 2 };
    addInOpenPlace(canvas, { ...node, position: corner });
  }

  /** The user wants to write in it. */
  function addInput(type: string, label: string, size: Partial<CanvasNode>): void {
    const id = randomId(6);
    const data = { label, interactionState: 'ready', threadId: newThreadId(), source: USER };
    add(type, data, { ...size, id });
    canvas.focusInput(id, { isAsked: true });
  }

  function addChatInput(type: string, label: string): void {
    addInput(type, label, { ...INPUT_NODE_SIZE, style: INPUT_NODE_SIZE });
  }

  return {
    onAddLocal: () => addChatInput('localChatInput', 'Chat with Local AI...'),
    onAddClaude: () => addChatInput('claudeInput', 'Chat with Claude...'),
    onAddGemini: () => addChatInput('geminiInput', 'Chat with Gemini...'),
    onAddGPT: () => addChatInput('gptInput', 'Chat with GPT...'),
    onAddGrok: () => addChatInput('grokInput', 'Chat with Grok...'),
    onAddLumora: () => addChatInput('lumoraInput', 'Chat with Lumora...'),
    onAddRoundtable: () => addInput('enhancedLumoraInput', 'Roundtable', { style: { width: TALK_WIDTH } }),
    onAddOrchestratorInput() {
      addInput('orchestratorInput', 'Orchestrator Input', { style: { width: 420, height: 280 } });
      store(STORAGE_KEYS.orchestratorCreated, 'true');
    },

    onAddMemo: () => add('memo', { label: 'Memo', content: '' }),
    onAddTextOutput: () => add('textOutput', { label: 'Text Output', textToDisplay: '' }),
    onAddTextContextBlock: () => add('textContextBlock', { label: 'Context Block', content: '' }),
    onAddCode: () => add('codeNode', { label: 'Script', code: '' }),
    async onAddContextProfile() {
      // Where the user was looking when they asked for it.
      const position = canvas.getViewCenter();
      add('contextProfile', await readContextProfile(), { id: `context-profile-${randomId(6)}`, position });
      showToast('Context Profile node added', 2000);
    },
    onAddFiles: () =>
      add('fileBrowser', { label: 'File Explorer', currentPath: '.', status: 'idle', graphId, projectId }),
    onAttachFile() {
      add(
        'file',
        {
          label: 'Select File...',
          filePath: '',
          fileName: 'Click to select file',
          fileSize: 0,
          fileType: 'application/octet-stream',
          lastModified: new Date().toISOString(),
          status: 'idle',
          projectId,
          isPreviewMode: false,
        },
        { id: randomId(8) },
      );
      showToast('File attachment node created. Click on it to select a file.', 4000);
    },

    onAddDecisionPoint() {
      const data = {
        label: 'Decision Point',
        question: 'What should we do?',
        options: [],
        status: 'pending',
      };
      const id = `decision-${randomId(6)}`;
      add('decisionPoint', { ...data, createdBy: 'user' }, { id, style: { width: 380, height: 250 } });
      showToast('Decision Point created', 2000);
    },
    onAddHandoff() {
      const data = { label: 'Handoff', title: 'Action Required', instructions: '', status: 'pending' };
      const id = `handoff-${randomId(6)}`;
      add('handoff', { ...data, createdBy: 'user' }, { id, style: { width: 380, height: 280 } });
      showToast('Handoff node created', 2000);
    },
    onAddCodeFile() {
      const data = { label: 'Code File', filePath: 'untitled.ts', language: 'typescript', content: '' };
      const id = `code-${randomId(6)}`;
      const style = { width: 450, height: 350 };
      add('codeFile', { ...data, version: 1, status: 'draft', createdBy: 'user' }, { id, style });
      showToast('Code File node created', 2000);
    },
    onAddSessionSummary() {
      const id = `summary-${randomId(6)}`;
      const data = {
        label: 'Session Summary',
        sessionId: id,
        title: 'Session Summary',
        summary: '',
        decisions: [],
        filesChanged: [],
        openQuestions: [],
        nextSteps: [],
        generatedAt: new Date().toISOString(),
        generatedBy: 'user',
        status: 'draft',
      };
      add('sessionSummary', data, { id, style: { width: 400, height: 350 } });
      showToast('Session Summary created', 2000);
    },

    onAddImageGen() {
      const data = { label: 'Image Gen', provider: 'openai', size: '1024x1024', quality: 'standard' };
      const id = `imggen-${randomId(6)}`;
      add('imageGen', { ...data, status: 'idle', projectId }, { id, style: { width: 380 } });
    },
    onAddGlimmerworkPiece() {
      const data = { label: 'Glimmerwork', category: 'beautiful', provider: 'anthropic', status: 'idle' };
      add('glimmerworkPiece', { ...data, projectId }, { id: `gw-${randomId(6)}`, style: { width: 360 } });
    },
    onAddSideQuest() {
      const data = { label: 'Side Quest', aside: null, status: 'idle' };
      add('sideQuest', data, { id: `sidequest-${randomId(6)}`, style: { width: 340 } });
      showToast('Reflection node added', 2000);
    },
    /** Returns the id of the node. */
    addCustomNode(definitionId: string): string {
      const definition = canvas.getCustomNodes().find(({ id }) => id === definitionId);
      const id = randomId(6);
      add(CUSTOM_NODE_PREFIX + definitionId, { label: definition?.name ?? definitionId }, { id });
      return id;
    },
  };
}
