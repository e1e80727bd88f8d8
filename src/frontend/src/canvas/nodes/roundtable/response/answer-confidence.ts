const HEDGES = ['might', 'could', 'may', 'perhaps', 'seems', 'appears'];

/** How sure an answer sounds: long ones that hedge little are sure. */
export function estimateAnswerConfidence(text: string): 'high' | 'med' | 'low' {
  const words = text.toLowerCase();
  const hedgeCount = HEDGES.filter((hedge) => words.includes(hedge)).length;
  if (text.length > 800 && hedgeCount <= 1) return 'high';
  return text.length > 300 && hedgeCount <= 2 ? 'med' : 'low';
}
