/*
 * Plays the press animation and keeps one of two flags on the shared L1Chunk1 up to date. Stepping
 * on also calls IsTriggerAll, after the flag is set.
 */
namespace Client;

/// <summary>One of two switches that open a wall when both are pressed.</summary>
public sealed class ChunkDoubleSwitch : ChunkSwitch
{
    public PressPlate plate;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        PlayPressAnimation(1);
        SetPressed(true);
        (chunk as L1Chunk1)?.IsTriggerAll();
    }

    public override void PlayerTriggerExit(Player player)
    {
        base.PlayerTriggerExit(player);
        PlayPressAnimation(-1);
        SetPressed(false);
    }

    public void PlayPressAnimation(int direction) => plate.PlayPressAnimation(direction);

    private void SetPressed(bool isPressed)
    {
        if (chunk is not L1Chunk1 gate) return;
        // Blue is tested first, so a name with both words sets only the blue flag, and a name with
        // neither sets none.
        if (ObjectNameContains("blue")) gate.m_RecordBlueTrigger = isPressed;
        else if (ObjectNameContains("red")) gate.m_RecordRedTrigger = isPressed;
    }
}
