using System.Numerics;

namespace Engine.Tests;

/// <summary>Moves its object by 0.1 units along the x axis in each physics step.</summary>
public sealed class StepMover : Component
{
    public int StepCount { get; private set; }

    public float LastX { get; private set; }

    public float? JumpTo { get; set; }

    protected override void OnStep()
    {
        StepCount++;
        LastX = (JumpTo ?? Transform.Position.X) + 0.1f;
        JumpTo = null;
        Transform.Position = new Vector3(LastX, 0, 0);
    }
}
