import { downloadText } from '../../../transcripts/download-text.js';
import type { MemoData } from './memo-data.js';

export function exportMemo(data: MemoData, extension: 'txt' | 'json'): void {
  const createdAt = data.createdAt ?? new Date().toISOString();
  const fileName = `memo-${createdAt.replaceAll(/[:.]/g, '-')}.${extension}`;
  if (extension === 'txt') downloadText(data.content ?? '', fileName, 'text/plain;charset=utf-8');
  else downloadText(JSON.stringify(describeMemo(data, createdAt), null, 2), fileName, 'application/json');
}

function describeMemo(data: MemoData, createdAt: string) {
  const { graphId = null, projectId = null, provider = null, model = null, content } = data;
  const { stylePreset = 'standard', layoutMode = 'bullets' } = data;
  return { type: 'memo', createdAt, graphId, projectId, provider, model, stylePreset, layoutMode, content };
}
