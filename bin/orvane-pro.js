#!/usr/bin/env node
import { pathToFileURL } from 'node:url';
import { PAGE_FOLDER, SHELL_MODULE } from '../tools/setup/build.js';
import { prepareToStart } from '../tools/setup/prepare.js';

// npm runs a script in the project's folder, but relative paths mean the folder where the command was typed.
const { INIT_CWD, npm_lifecycle_event, npm_package_name } = process.env;
if (INIT_CWD && npm_lifecycle_event === 'start' && npm_package_name === 'orvane-pro') process.chdir(INIT_CWD);

const browser = await prepareToStart();
const { main } = await import(pathToFileURL(SHELL_MODULE).href);
process.exit(await main(process.argv.slice(2), { browser, pageFolder: PAGE_FOLDER }));
