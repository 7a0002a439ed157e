/*
 * Gives the dispatcher and the listeners of a parkour event the same key. The key says nothing
 * about the payload, so both sides must use the same type, as with Player for
 * ParkourTriggerDeadPlane.
 */
namespace Client;

/// <summary>Event names for the parkour race.</summary>
public static partial class EventType
{
    public const string UIParkourWinClose = "ui_parkour_win_close";
    public const string ParkourMachineUpdate = "parkour_machine_update";
    public const string ParkourMachineSync = "parkour_machine_sync";
    public const string ParkourGameStart = "parkour_game_start";
    public const string ParkourGameEnd = "parkour_game_end";
    public const string ParkourRenewPush = "parkour_Renew_push";
    public const string FennikParkourGameStart = "fen_nik_parkour_game_start";
    public const string ParkourGainGoddessBuff = "parkour_gain_goddess_buff";
    public const string ParkourTriggerDeadPlane = "parkour_trigger_deadPlane";
}
