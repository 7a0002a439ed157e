/*
 * Searches the current world for a machine by local id, returning null without a match.
 */
namespace Client;

public sealed partial class SceneParkController
{
    public BasketballMachine? GetBasketballMachineById(int localId) =>
        World.Current.FindAll<BasketballMachine>().FirstOrDefault(machine => machine.localId == localId);
}
