import { prepareToTest } from './prepare.js';

await prepareToTest();
