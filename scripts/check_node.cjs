// Loaded before everything else, in words that any Node understands: an old one can't even read the other scripts.
'use strict'
var needed = require('../package.json').engines.node.match(/\d+/g).map(Number)
var present = process.versions.node.split('.').map(Number)
if (present[0] < needed[0] || (present[0] === needed[0] && present[1] < needed[1])) {
  console.error(
    'This needs Node ' + needed.join('.') + ' or later, not ' + process.version + ': https://nodejs.org',
  )
  process.exit(1)
}
