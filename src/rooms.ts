/** Every room's commands and the screens it builds on first use. */
import './database/generalDataMappings'
import './database/models'
import './customers/customerDataMappings'
import './customers/screens'
import './sync/engine'
import './sync/setUp'
