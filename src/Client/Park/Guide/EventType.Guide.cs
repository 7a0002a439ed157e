/*
 * Holds the keys of guide book events, many of which ParkDataManager dispatches while it merges
 * new data from the server.
 */
namespace Client;

/// <summary>Event names for the park's guide book.</summary>
public static partial class EventType
{
    public const string ParkGuideFacilityState = "park_guide_facility_state";
    public const string ParkGuideTip = "park_guide_tip";
    public const string ParkGuideAddClause = "park_guide_add_clause";
    public const string ParkGuideRemoveClause = "park_guide_remove_clause";
    /// <summary>
    /// Carries the old clause, then the new one. Listeners must take both in that order.
    /// </summary>
    public const string ParkGuideChangeState = "park_guide_change_state";
    public const string ParkGuideAddTask = "park_guide_add_task";
    public const string ParkGuideRemoveTask = "park_guide_remove_task";
    public const string ParkGuideTaskProgra = "park_guide_task_progra";
    public const string ParkGuideTaskAward = "park_guide_task_award";
    /// <summary>
    /// Dispatched when ParkGuideCanGetReward changes in either direction, so listeners have to read
    /// that property.
    /// </summary>
    public const string ParkGuideTaskCanGetAward = "park_guide_task_can_get_award";
    public const string ParkGuideTaskUpdate = "park_guide_task_update";
    public const string ParkGuideClauseUpdate = "park_guide_clause_update";
    public const string ParkGuideClauseSelect = "park_guide_clause_select";
}
