/*
 * Makes a stone solid when a linked stone with a lower Id is stepped on, and releases it once no
 * linked stone is marked as pressed. The delay sits on the stone being left: stepping off starts a
 * timer here, and only when OnFrame sees it run out does the base exit switch this stone off and
 * tell the linked ones. Stepping on again before then cancels the timer.
 */
using DefProto;
using Color = Engine.Color;

namespace Client;

/// <summary>A stepping stone that is solid while a player stands on an earlier stone, and for a few seconds afterwards.</summary>
public sealed class ChunkDevices_Or_ChgM_EnC : ChunkDevice
{
    public Model[] m_MeshRenderer = [];
    public Color[] m_ActivateMaterial = [];
    public Color[] m_InactivateMaterial = [];
    public Collider[] m_Collider = [];
    public Model[] m_ChangeColorMeshRenderer = [];
    public Color[] m_ChangeColorActivateMaterial = [];
    public Color[] m_ChangeColorInActivateMaterial = [];
    public float m_ShowTime = 5;

    private bool m_IsTrigger;
    private Player? m_RecordExitPlayer;
    /// <summary>
    /// Zero means that no timer is running; otherwise this is the time at which the last player
    /// left.
    /// </summary>
    private double m_RecordStartTime;

    public override void PlayerTriggerEnter(Player player)
    {
        base.PlayerTriggerEnter(player);
        SetColors(m_ChangeColorMeshRenderer, m_ChangeColorActivateMaterial);
        m_IsTrigger = true;
        m_RecordStartTime = 0;
    }

    public override void PlayerTriggerExit(Player player)
    {
        RemovePlayerWithoutSwitchingOff(player);
        // Don't turn the stone off while the teammate is still standing on it.
        if (EnterPlayers.Count > 0) return;
        SetColors(m_ChangeColorMeshRenderer, m_ChangeColorInActivateMaterial);
        // A second exit without a new enter stops here, so it can't restart the timer.
        if (!m_IsTrigger) return;
        m_RecordExitPlayer = player;
        m_IsTrigger = false;
        m_RecordStartTime = World.Time.Now;
    }

    public override void RelateObjTriggerEnter(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (obj.Id >= Id) return;
        MarkSwitchPressed(obj);
        SetColiderState(true);
        SetColors(m_MeshRenderer, m_ActivateMaterial);
    }

    public override void RelateObjTriggerExit(Player player, ChunkObject obj, MachineData? machineData)
    {
        if (!MarkSwitchReleased(obj)) return;
        SetColiderState(false);
        SetColors(m_MeshRenderer, m_InactivateMaterial);
        // Each exit removes a player from this same list, so the loop runs backwards. With two
        // players, index 1 leaves first and returns early, then index 0 starts the timer.
        for (var i = EnterPlayers.Count - 1; i >= 0; i--) PlayerTriggerExit(EnterPlayers[i]);
    }

    protected override void OnFrame()
    {
        if (m_RecordStartTime == 0 || World.Time.Now - m_RecordStartTime <= m_ShowTime) return;
        m_RecordStartTime = 0;
        base.PlayerTriggerExit(m_RecordExitPlayer!);
    }

    private static void SetColors(Model[] models, Color[] colors)
    {
        for (var i = 0; i < Math.Min(models.Length, colors.Length); i++) models[i].Color = colors[i];
    }

    private void SetColiderState(bool enabled)
    {
        foreach (var collider in m_Collider) collider.Enabled = enabled;
        EnableEnterBoxCollider(enabled);
    }
}
