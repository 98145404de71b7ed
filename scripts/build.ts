import { buildApplication } from './build/application'

console.log('Building Quillmere…')
console.log(`Built in ${await buildApplication('release')}`)
