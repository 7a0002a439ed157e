namespace Client;

public sealed partial class SceneParkController
{
    /// <summary>The sea battle.</summary>
    public DoubleBoatController boatController { get; }
}
