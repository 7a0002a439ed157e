/*
 * Gives each world its own instances of the engine's subsystems; those with an initializer are
 * built with the world, the others when first read.
 */
namespace Engine;

public sealed partial class World
{
    public Assets Assets { get; } = new();

    public Surface Surface { get; } = new();

    /// <summary>The singletons that the program stores in this world.</summary>
    public Services Services { get; } = new();

    /// <summary>
    /// Created on first read because a property initializer can't pass `this`; later reads return
    /// the same instance.
    /// </summary>
    public Scenes Scenes => field ??= new Scenes(this);

    public PhysicsSpace Physics => field ??= new PhysicsSpace(this);

    /// <summary>
    /// RunFrame doesn't read this itself, unlike Scenes or Physics, so running frames alone needn't
    /// create it.
    /// </summary>
    public Navigation Navigation => field ??= new Navigation(this);

    public Animations Animations => field ??= new Animations();

    public Sounds Sounds => field ??= new Sounds(this);

    public Visuals Visuals => field ??= new Visuals(this);

    public UiSystem Ui => field ??= new UiSystem(this);

    public InputState Input => field ??= new InputState(this);
}
