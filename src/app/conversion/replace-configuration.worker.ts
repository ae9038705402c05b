import { replaceConfiguration } from '../../conversion/page-side';
import { serveConversion } from './serve-conversion';

serveConversion(replaceConfiguration);
