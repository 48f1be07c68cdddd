/**
 * The lint's rule for the functions of commands. One whose type is inferred through `handleRequest` turns the type of
 * every command into `never`, and hundreds of errors appear in files that are right. So each says what it returns, and
 * its name ends in BCF or VCF, by which it is found here wherever it stands.
 */
const NAME = /(BCF|VCF)$/
const isFunction = (node) => node?.type === 'FunctionDeclaration' || node?.type === 'FunctionExpression' ||
  node?.type === 'ArrowFunctionExpression'

const commandFunctions = {
  create(context) {
    // Most files have none, and are passed over quickly.
    if (!/BCF|VCF|command\(/.test(context.sourceCode.text)) return {}
    const check = (fn, node) => {
      if (isFunction(fn) && !fn.returnType) {
        context.report({ node, message: 'A function of a command declares what it returns.' })
      }
    }
    return {
      FunctionDeclaration: (node) => NAME.test(node.id?.name) && check(node, node.id),
      VariableDeclarator: (node) => NAME.test(node.id.name) && check(node.init, node.id),
      CallExpression({ callee, arguments: [steps, view] }) {
        if (callee.name !== 'command' || steps?.type !== 'ArrayExpression') return
        for (const step of [...steps.elements, view]) {
          const name = step.type === 'MemberExpression' ? step.property.name : step.name
          if (isFunction(step)) check(step, step)
          else if (!NAME.test(name)) context.report({
            node: step, message: 'The name of a function of a command ends in BCF or VCF.',
          })
        }
      },
    }
  },
}

const LONGEST = 120

/** Longer lines hide what stands at their end. */
const lineLength = {
  create: (context) => ({
    Program() {
      context.sourceCode.lines.forEach((line, index) => {
        const [start, end] = [LONGEST, line.length].map((column) => ({ line: index + 1, column }))
        const message = `A line has ${LONGEST} characters at most.`
        if (line.length > LONGEST) context.report({ loc: { start, end }, message })
      })
    },
  }),
}

export default {
  meta: { name: 'house' },
  rules: { 'command-functions': commandFunctions, 'line-length': lineLength },
}
