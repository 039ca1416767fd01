// Every family of endpoints registers its routes when loaded: `import './media'`.
export {}
