using System.Numerics;

namespace Engine.Tests;

/// <summary>Moves its object by 0.1 units along the x axis in each physics step.</summary>
public sealed class StepMover : Component
{
    public int Steps { get; private set; }

    public float Last { get; private set; }

    public float? JumpTo { get; set; }

    protected override void OnStep()
    {
        Steps++;
        Last = (JumpTo ?? Transform.Position.X) + 0.1f;
        JumpTo = null;
        Transform.Position = new Vector3(Last, 0, 0);
    }
}
