import { Router } from 'express';
import type { ProjectCategory } from '#shared/projects/projects.js';
import { isSameName } from '#shared/texts/same-name.js';
import { randomId } from '#shared/values/random-id.js';
import { recordOf } from '#shared/values/unknown-values.js';
import type { CategorySummaries } from '../../utils/canvas/projects/category-summaries.js';
import {
  hydrateCategoryDefaults,
  isTextTakenOut,
  sanitizeContextBlocks,
} from '../../utils/canvas/projects/project-categories.js';
import { onFailure, Refusal } from '../../utils/system/http/refusal.js';
import type { ProjectRoutesContext } from './project-routes-context.js';

/** Groups of projects that share notes. */
export function createCategoryRoutes(
  { projectIndexUtils, recordChange }: ProjectRoutesContext,
  { describeCategory, regenerateCategorySummary }: CategorySummaries,
) {
  const { loadProjectsIndex, updateProjectsIndex } = projectIndexUtils;
  const router = Router();

  router.get('/projects/categories', onFailure({ error: 'Failed to list categories' }), async (_req, res) => {
    const { categories = [] } = await loadProjectsIndex();
    res.json(categories.map(describeCategory) satisfies ProjectCategory[]);
  });

  router.post('/projects/categories', onFailure({ error: 'Failed to create category' }), async (req, res) => {
    const { name, color } = recordOf(req.body);
    const category: ProjectCategory = {
      id: `cat_${randomId(8)}`,
      name: requireName(name, 'name (string) is required'),
      color: readColor(color),
      createdAt: new Date().toISOString(),
    };
    await updateProjectsIndex(({ categories = [], ...index }) => {
      requireFree(category.name, categories);
      return { ...index, categories: [...categories, category] };
    });
    recordChange('projects', `Created category: ${category.name}`);
    res.json(category);
  });

  router.patch(
    '/projects/categories/:categoryId',
    onFailure({ error: 'Failed to update category' }),
    async (req, res) => {
      const { name, color, contextBlocks } = recordOf(req.body);
      const category = await changeCategory(req.params.categoryId, (others, known) => {
        const change: Partial<ProjectCategory> = {};
        if (name !== undefined) {
          change.name = requireFree(requireName(name, 'name must be a non-empty string'), others);
        }
        if (color !== undefined) change.color = readColor(color);
        if (contextBlocks === undefined) return change;
        if (!Array.isArray(contextBlocks)) throw new Refusal(400, 'contextBlocks must be an array');
        const blocks = sanitizeContextBlocks(contextBlocks);
        return {
          ...change,
          contextBlocks: blocks,
          contextSummaryStatus: 'generating',
          // No model may ever write another summary, and the old one still tells what the user has taken out.
          ...(isTextTakenOut(hydrateCategoryDefaults(known).contextBlocks, blocks) && { contextSummary: '' }),
        };
      });
      if (contextBlocks !== undefined) void regenerateCategorySummary(category.id);
      res.json(describeCategory(category));
    },
  );

  router.post(
    '/projects/categories/:categoryId/regenerate-summary',
    onFailure({ error: 'Failed to start summary regeneration' }),
    async (req, res) => {
      const category = await changeCategory(req.params.categoryId, () => ({
        contextSummaryStatus: 'generating',
      }));
      void regenerateCategorySummary(category.id);
      res.status(202).json(describeCategory(category));
    },
  );

  router.delete(
    '/projects/categories/:categoryId',
    onFailure({ error: 'Failed to delete category' }),
    async (req, res) => {
      const { categoryId } = req.params;
      let name = '';
      await updateProjectsIndex(({ categories = [], projects, ...index }) => {
        name = findCategory(categories, categoryId).name;
        return {
          ...index,
          projects: projects.map((project) => ({
            ...project,
            ...(project.categories && { categories: project.categories.filter((id) => id !== categoryId) }),
          })),
          categories: categories.filter(({ id }) => id !== categoryId),
        };
      });
      recordChange('projects', `Deleted category: ${name}`);
      res.json({ success: true });
    },
  );

  async function changeCategory(
    categoryId: string,
    change: (others: ProjectCategory[], known: ProjectCategory) => Partial<ProjectCategory>,
  ): Promise<ProjectCategory> {
    const { categories = [] } = await updateProjectsIndex((index) => {
      const category = findCategory(index.categories, categoryId);
      const others = index.categories!.filter((other) => other !== category);
      const changes = change(others, category);
      const isContextChanged = changes.contextSummaryStatus !== undefined;
      Object.assign(category, isContextChanged && hydrateCategoryDefaults(category), changes);
      return index;
    });
    return findCategory(categories, categoryId);
  }

  return router;
}

export function findCategory(categories: ProjectCategory[] = [], categoryId: string): ProjectCategory {
  const category = categories.find(({ id }) => id === categoryId);
  if (!category) throw new Refusal(404, 'Category not found');
  return category;
}

function requireName(name: unknown, message: string): string {
  if (typeof name !== 'string' || !name.trim()) throw new Refusal(400, message);
  return name.trim();
}

function requireFree(name: string, others: ProjectCategory[]): string {
  if (others.some((other) => isSameName(other.name, name))) {
    throw new Refusal(400, `Category '${name}' already exists`);
  }
  return name;
}

function readColor(color: unknown): string | null {
  return typeof color === 'string' && color.trim() ? color.trim() : null;
}
