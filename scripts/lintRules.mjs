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

/** What the app finds by the name of its file: elsewhere nobody would load it, and a tap would do nothing. */
const foundIn = {
  registerCommands: /src\/(database\/[^/]+|(sync|features)\/.+)Data\.ts$/,
  buildOnFirstUse: /src\/(sync|features)\/(.+\/)?screens\.ts$/,
}

const foundByName = {
  create: (context) => ({
    CallExpression({ callee }) {
      const name = Object.hasOwn(foundIn, callee.name ?? '') && foundIn[callee.name]
      if (!name || name.test(context.filename.replaceAll('\\', '/'))) return
      context.report({ node: callee, message: `It is found only in a file whose name fits ${name}.` })
    },
  }),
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

/**
 * The lint's rule for captions. A text that stands in a screen or a message itself stays English for whoever chose
 * another language: it belongs into the phrase books. Fields of tables may hold a phrase instead, named so.
 */
const ATTRIBUTE = /^(label|title|placeholder|heading|empty|badge|alt|aria-label|\w+Label)$/
const FIELD = /^(label|placeholder|heading)$/
const TELLS = /^(tell|inform|warn|warning|Refusal|ReplyProblem|Loading|coverApp)$/
/** They say first of what kind the question is. */
const ASKS = /^(confirm|askYesNo)$/
/** Single letters are signs, and a format's name is the same everywhere. */
const isWord = (text) => /[A-Za-z]{2}/.test(text.replace('PDF', ''))

/** The texts that an expression itself adds to what is shown. */
function* wordsIn(node) {
  switch (node?.type) {
    case 'Literal':
      if (typeof node.value === 'string' && isWord(node.value)) yield node
      break
    case 'TemplateLiteral':
      for (const quasi of node.quasis) if (isWord(quasi.value.cooked)) yield quasi
      for (const part of node.expressions) yield* wordsIn(part)
      break
    case 'JSXExpressionContainer':
      yield* wordsIn(node.expression)
      break
    case 'ConditionalExpression':
      yield* wordsIn(node.consequent)
      yield* wordsIn(node.alternate)
      break
    case 'LogicalExpression':
      yield* wordsIn(node.right)
      break
    case 'BinaryExpression':
      if (node.operator === '+') for (const side of [node.left, node.right]) yield* wordsIn(side)
      break
  }
}

const isCaption = ({ type, callee, expression }) => (type === 'JSXExpressionContainer'
  ? isCaption(expression)
  : type === 'CallExpression' && callee.object?.name === 'Lang' && callee.property.name === 'trans')

/** French sets a space before a colon: so a caption before its value gets it in one place. */
const captionColons = {
  create(context) {
    const check = (parts, textAfter) => parts.forEach((node, index) => {
      if (isCaption(node) && textAfter(index)?.startsWith(':')) {
        context.report({ node, message: 'A caption before its value has its colon from Lang.label.' })
      }
    })
    return {
      TemplateLiteral: ({ expressions, quasis }) => check(expressions, (index) => quasis[index + 1].value.cooked),
      'JSXElement, JSXFragment': ({ children }) => check(children, (index) => children[index + 1]?.value),
    }
  },
}

const captions = {
  create(context) {
    const check = (value) => {
      for (const node of wordsIn(value)) {
        context.report({ node, message: 'A text for the user comes from the phrase books: Lang.trans.' })
      }
    }
    return {
      JSXText: (node) => check({ ...node, type: 'Literal' }),
      JSXExpressionContainer: (node) => node.parent.type !== 'JSXAttribute' && check(node),
      JSXAttribute: ({ name, value }) => ATTRIBUTE.test(name.name) && check(value),
      Property: ({ key, value }) => FIELD.test(key.name ?? key.value) && check(value),
      'CallExpression, NewExpression'({ callee, arguments: texts }) {
        if (TELLS.test(callee.name)) texts.forEach(check)
        if (ASKS.test(callee.name)) texts.slice(1).forEach(check)
      },
    }
  },
}

/** The database's own day is that of UTC. What begins or ends on a day does so on the user's. */
const usersDay = {
  create(context) {
    const check = (node, text) => {
      if (!String(text).includes("'now'")) return
      context.report({ node, message: 'The day that counts is the one of `validToday.ts`.' })
    }
    return {
      TemplateElement: (node) => check(node, node.value.cooked),
      Literal: (node) => check(node, node.value),
    }
  },
}

/** What begins a press by itself is silent, begins it again while it is at work, and may tell nobody that it failed. */
const toolkitButtons = {
  create: (context) => ({
    JSXOpeningElement(node) {
      if (node.name.name !== 'button') return
      context.report({ node, message: 'What is pressed is a Button, a ListRow or a PressArea.' })
    },
  }),
}

/** The line may be gone for a moment just then. Screens are built by `buildOnFirstUse`, which sees to it. */
const laterParts = {
  create: (context) => {
    const loadsTables = context.sourceCode.text.includes('loadPart(')
    const isLoaded = (node) => !!node && (node.callee?.name === 'loadPart'
      || (node.type === 'Property' && loadsTables) || isLoaded(node.parent))
    return {
      ImportExpression: (node) => isLoaded(node)
        || context.report({ node, message: 'What comes later is loaded with `loadPart`.' }),
    }
  },
}

export default {
  meta: { name: 'house' },
  rules: {
    'command-functions': commandFunctions, 'found-by-name': foundByName, captions, 'line-length': lineLength,
    'users-day': usersDay, 'caption-colons': captionColons, 'toolkit-buttons': toolkitButtons,
    'later-parts': laterParts,
  },
}
