namespace App;

public static class Program
{
    public static int Main(string[] arguments) => 0;
}
