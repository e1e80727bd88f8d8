/** The one sentence-embedding model of the application. A build changes it only together with all stored vectors. */
export const EMBEDDING_MODEL = 'Xenova/all-MiniLM-L6-v2';
export const EMBEDDING_DIMENSION = 384;
/** The only revision that is ever downloaded or loaded. */
export const EMBEDDING_REVISION = '751bff37182d3f1213fa05d7196b954e230abad9';

export const FIXED_REMOTE_ORIGIN = 'https://huggingface.co';
export const FIXED_REPOSITORY_PREFIX = `/${EMBEDDING_MODEL}/resolve/`;
export const FIXED_REMOTE_PREFIX = `${FIXED_REPOSITORY_PREFIX}${EMBEDDING_REVISION}/`;
export const FIXED_CACHE_PREFIX = `/api/resolve-cache/models/${EMBEDDING_MODEL}/${EMBEDDING_REVISION}/`;

/** Where the hub sends the requests for large files. */
export const LARGE_FILE_HOSTS = ['cdn-lfs.huggingface.co', 'cas-bridge.xethub.hf.co'];
export const CONTENT_DELIVERY_DOMAIN = 'cdn.hf.co';

export const MAX_MODEL_RESPONSE_BYTES = 64 * 1024 * 1024;
export const MAX_MODEL_AGGREGATE_BYTES = 128 * 1024 * 1024;
export const MAX_MODEL_CACHE_BYTES = 160 * 1024 * 1024;
export const MAX_MODEL_CACHE_ENTRIES = 256;
export const MODEL_RESPONSE_TIMEOUT_MS = 60_000;
