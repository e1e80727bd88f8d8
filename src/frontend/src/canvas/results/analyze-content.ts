export type ContentAnalysis = {
  contentLength: number;
  estimatedLines: number;
  hasLongContent: boolean;
  contentType: 'text' | 'code' | 'json' | 'mixed';
};

const CHARACTERS_PER_LINE = 80;

/** How much room a text needs. */
export function analyzeContent(text: string): ContentAnalysis {
  const contentLength = text.length;
  const estimatedLines = Math.max(text.split('\n').length, Math.ceil(contentLength / CHARACTERS_PER_LINE));
  return {
    contentLength,
    estimatedLines,
    hasLongContent: contentLength > 500 || estimatedLines > 10,
    contentType: findContentType(text),
  };
}

function findContentType(text: string): ContentAnalysis['contentType'] {
  const isFenced = text.includes('```');
  if (isFenced && /[{[]/.test(text)) return 'mixed';
  if (isFenced || text.includes('function') || text.includes('const ')) return 'code';
  return /^\s*[{[]/.test(text) ? 'json' : 'text';
}
