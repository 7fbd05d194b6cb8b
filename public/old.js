// Written for browsers of any age: those that are too old for the app are told so.
if (!window.structuredClone || !Object.hasOwn || !Array.prototype.at) location.replace('old.html')
