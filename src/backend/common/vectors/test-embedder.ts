import type { EmbeddingProviderFactory } from '../embeddings/profile-embedder.js';

const TOPICS = ['garden', 'train', 'tea'];

/** Stands for the model: texts are alike when they name the same topics equally often. */
export const embedTopics: EmbeddingProviderFactory = () => async (text) => [topicVector(text)];

export function topicVector(text: string): number[] {
  const counts = TOPICS.map((topic) => text.split(topic).length - 1);
  const length = Math.hypot(...counts) || 1;
  return [...counts.map((count) => count / length), ...Array(384 - TOPICS.length).fill(0)];
}
