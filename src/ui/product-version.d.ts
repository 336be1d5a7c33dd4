/** The version in package.json, supplied by the build: see vite.config.ts. */
declare const PRODUCT_VERSION: string;
