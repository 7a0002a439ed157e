namespace Client;

/// <summary>A switch that stays down for a few seconds after the last player has stepped off.</summary>
public sealed class ChunkWaitSingleSwitch : ChunkObject
{
    public PressPlate plate;
    public float m_ShowTime = 5;

    private bool m_IsTrigger;
    private Player? m_RecordExitPlayer;
    private double m_RecordStartTime;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        // Remove the previous player now, because the timer that would have done it is stopped below.
        if (m_RecordStartTime != 0 && m_RecordExitPlayer != player) base.PlayerTriggerExit(m_RecordExitPlayer!);
        m_IsTrigger = true;
        m_RecordStartTime = 0;
        plate.PlayPressAnimation(1);
    }

    public override void PlayerTriggerExit(Player player)
    {
        if (EnterPlayers.Count > 1)
        {
            base.PlayerTriggerExit(player);
            return;
        }
        if (!m_IsTrigger) return;
        m_IsTrigger = false;
        m_RecordExitPlayer = player;
        m_RecordStartTime = World.Time.Now;
    }

    protected override void OnFrame()
    {
        if (m_RecordStartTime == 0 || World.Time.Now - m_RecordStartTime <= m_ShowTime) return;
        m_RecordStartTime = 0;
        plate.PlayPressAnimation(-1);
        base.PlayerTriggerExit(m_RecordExitPlayer!);
    }
}
