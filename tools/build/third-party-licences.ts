/*
 * Vite plugin behind a virtual module that exports the shipped components with their versions and
 * licence texts. Loading that module takes the packages from the lock file, adds the asset folders
 * of pdfjs-dist and reads the texts from the installed folders. A listed package whose folder is
 * absent stays in the list with an empty text.
 */
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import * as v from 'valibot';
import type { Plugin } from 'vite';

const MODULE_ID = 'virtual:third-party-licences';
const PROJECT = new URL('../../', import.meta.url);
const LICENCE_FILE = /^(licen[cs]e|copying|notice)/i;

/** The PDF renderer's fonts, character maps and decoders come under licences of their own. */
const RENDERER_ASSETS = {
  standard_fonts: 'standard fonts',
  cmaps: 'character maps',
  iccs: 'colour profiles',
  wasm: 'image decoders',
};

const LockSchema = v.object({
  packages: v.record(
    v.string(),
    v.object({
      version: v.optional(v.string(), ''),
      license: v.optional(v.string(), ''),
      dev: v.optional(v.boolean()),
      devOptional: v.optional(v.boolean()),
      optional: v.optional(v.boolean()),
    }),
  ),
});

function licenceTextIn(path: string): string {
  // The trailing slash matters: without it, resolving a file name against this URL would replace
  // the last folder instead of going into it.
  const folder = new URL(`${path}/`, PROJECT);
  if (!existsSync(folder)) return '';
  return readdirSync(folder, { withFileTypes: true })
    .filter((entry) => entry.isFile() && LICENCE_FILE.test(entry.name))
    .map(({ name }) => readFileSync(new URL(name, folder), 'utf8').trim())
    .join('\n\n\n');
}

function shippedPackages() {
  const lock = v.parse(LockSchema, JSON.parse(readFileSync(new URL('package-lock.json', PROJECT), 'utf8')));
  return Object.entries(lock.packages)
    .filter(([path, { dev, devOptional, optional }]) => path && !dev && !devOptional && !optional)
    .filter(([path]) => !path.includes('@types/'))
    .map(([path, { version, license }]) => ({
      name: path.replace(/^.*node_modules\//, ''),
      version,
      licence: license,
      text: licenceTextIn(path),
    }));
}

const rendererAssets = () =>
  Object.entries(RENDERER_ASSETS).map(([folder, content]) => ({
    name: `pdfjs-dist: ${content}`,
    version: '',
    licence: '',
    text: licenceTextIn(`node_modules/pdfjs-dist/${folder}`),
  }));

/** Gives the licence dialog the licence files of everything that ships, as they are installed. */
export function thirdPartyLicences(): Plugin {
  return {
    name: 'third-party-licences',
    // The leading \0 is Rollup's convention for virtual ids, which keeps other plugins from taking
    // them for paths; load has to test for the same prefix.
    resolveId: (id) => (id === MODULE_ID ? `\0${id}` : null),
    load(id) {
      if (id !== `\0${MODULE_ID}`) return null;
      const components = [...shippedPackages(), ...rendererAssets()].sort((a, b) => a.name.localeCompare(b.name, 'en'));
      return `export const components = ${JSON.stringify(components)};`;
    },
  };
}
